-- A window of the game: the template prefab/ui/ui_window/NAME_uiwindow, filled and heard by its name.

local Window = {}
Window.__index = Window

-- "buttons" has a function for each button of the template: "wait" is called by "wait_btn", with the transform that
-- was pressed, since each row of a list may have such a button.
function Window.New(name, buttons)
    buttons = buttons or {}
    Manager.RegistPlugin(name, 0)
    Manager.PluginRegister()
    for button, press in pairs(buttons) do
        MsgManager.AddListener(name .. ':action_' .. button .. '_btn', function(message)
            press(message and message.button)
            return true, true  -- heard, and nobody else is asked
        end)
    end
    return setmetatable({name = name, buttons = buttons}, Window)
end

function Window:Open()
    ZRUtil.BroadcastMsgToClientWithParam(self.name .. ':action_open', {})
    self.place = ZRUI.FindTrans(SceneObject.Find('UI_root').transform, self.name .. '_uiwindow')
    for button in pairs(self.place and self.buttons or {}) do
        button = button .. '_btn'
        if not ZRUI.FindTrans(self.place, button) then
            LogScriptWarning(('the window %s has no button "%s"'):format(self.name, button))
        end
    end
    self.buttons = nil  -- check them only once
end

function Window:Close()
    if self.place then self.place.object:SetActive(false) end
end

function Window:Write(path, text)
    local is_written, reason = pcall(ZRUI.SetText, {text}, self.place, path)
    if not is_written then error(reason, 2) end  -- report it at the caller's line
end

function Window:Show(path, is_shown) ZRUI.SetActiveSelf(is_shown, self.place, path) end

return Window
