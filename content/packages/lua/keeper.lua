-- Plays the game the way a player would: by pressing the buttons of its window.

local Keeper = {}

local function press(name)
    local window = ZRUI.FindTrans(SceneObject.Find('UI_root').transform, 'harbour_uiwindow')
    ZRUI.SendMessage('OnClick', ZRUI.FindTrans(window, name))
end

function Keeper.PlayOneNight(harbour)
    for hour = 1, 8 do
        WaitSeconds(0.6)
        harbour.Hour()
        WaitSeconds(0.4)
        press(harbour.oil > 0 and 'fill_btn' or 'buy_btn')
    end
    WaitSeconds(0.6)
end

return Keeper
