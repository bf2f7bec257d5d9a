-- The harbour's logbook: the last nights that were played on this device, in a list that only makes rows for what
-- is in view.

local Window = require('window')

local Logbook = {}

local file = ZRUtil.GetPersistentDataPath() .. '/logbook.txt'
local page = 8  -- rows that one press turns
local half = 7  -- of the rows that are in view
local most = 1000  -- lines that the book holds when it is opened; the oldest are torn out
local lines = {}
local window, list

local function fill(row, line) ZRUI.SetText({line}, row, 'line_lb') end

local function show_last() list:PreviewIndex(#lines - 1, true) end

function Logbook.Write(text)
    table.insert(lines, text)
    ZRFileUtil.AppendString(file, text)  -- as a line of its own
    if not list or not window:IsOpen() then return end
    local is_at_end = list:IsPreviewIndex(#lines - 2)
    list:AddExtraItems('line', true, {text}, fill)
    if is_at_end then show_last() end
end

-- Scrolls by so many rows from the current position.
local function turn(rows) list:PreviewIndex(list:GetMaxIdxInScreen() - half + rows, true) end

local function open()
    window = Window.New('logbook', {
        earlier = function() turn(-page) end,
        later = function() turn(page) end,
        close = function() window:Close() end,
    })
end

function Logbook.Open()
    if not window then open() end
    window:Open()
    window:Write('title_lb', 'The logbook')
    window:Write('earlier_btn/text_lb', 'Earlier')
    window:Write('later_btn/text_lb', 'Later')
    window:Write('close_btn/text_lb', 'Close')
    list = ZRUI.GetComponent('ZRListView', window.place, 'lines_view')
    list:ClearAllItems()
    list:AddItems('line', true, lines, fill)
    list:UpdateView(true)
    show_last()
end

local _, before = ZRFileUtil.LoadString(file, '')
for line in (before or ''):gmatch('[^\n]+') do table.insert(lines, line) end
if #lines > most then
    lines = {unpack(lines, #lines - most + 1)}
    ZRFileUtil.SaveString(file, table.concat(lines, '\n') .. '\n')
end

return Logbook
