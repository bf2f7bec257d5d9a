-- An endless logbook: nights, ships and storms, with more nights written whenever the reader nears the end.

local ships = {'Anneke', 'Brother Tide', 'Corriveau', 'Dunlin'}
local nights, list, view = 0, nil, nil

local function write(row, path, text) ZRUI.GetComponent('UILabel', row, path).text = text end

local function night_row(row, night) write(row, 'title_lb', 'Night ' .. night) end

local function ship_row(row, ship)
    write(row, 'name_lb', ship.name)
    write(row, 'berth_lb', 'berth ' .. ship.berth)
end

-- The worse the storm, the more room it takes.
local function storm_row(row, storm)
    ship_row(row, storm)
    ZRUI.GetComponent('RenderContainer', row).m_size = {650, 100 + 20 * storm.berth}
end

local function add_nights(add, count)
    for _ = 1, count do
        nights = nights + 1
        local came = {}
        for i = 1, 1 + nights % 3 do came[i] = {name = ships[(nights + i) % 4 + 1], berth = i} end
        add(list, 'night', true, {nights}, night_row)
        add(list, 'ship', true, came, ship_row)
        if nights % 4 == 0 then add(list, 'storm', false, {{name = 'Storm', berth = nights % 5}}, storm_row) end
    end
end

-- What the reader sees, from the top.
local function seen()
    local rows = {}
    for i = 0, list:GetMaxIdxInScreen({0, 0}) do
        if list:IsPreviewIndex(i) then rows[#rows + 1] = i end
    end
    return rows
end

function Open(done)
    ResMgr.LoadView('prefab/ui/ui_window/logbook_uiwindow', function(_, window)
        view = ZRUI.GetComponent('ViewBaseLua', window)
        view.InitFinishCallback = function()
            view:SetCameraDepth(0)
            view:UpdateView()
            write(window, 'title_lb', 'Logbook')
            list = ZRUI.GetComponent('ZRListView', window, 'logbook_view')
            add_nights(list.AddItems, 10)
            list:UpdateView(true)
            list:SetCameraLeaveStableRectCallback(function(centre)
                if centre > nights * 3 - 20 then add_nights(list.AddExtraItems, 10) end
            end)
            done(view, list, seen, function() return nights end)
        end
    end, nil, SceneObject.Find('UI_root'))
end
