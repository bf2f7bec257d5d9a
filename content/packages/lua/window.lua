-- A window of the game: the template prefab/ui/ui_window/NAME_uiwindow, filled and heard by its name.

local Window = {}
Window.__index = Window

local presses = {}  -- what each button does, by the message that it sends

local function message_of(name, button) return name .. ':action_' .. button .. '_btn' end

local function hear(message, press)
    if not presses[message] then
        MsgManager.AddListener(message, function(sent)
            presses[message](sent and sent.button)
            return true, true  -- heard, and nobody else is asked
        end)
    end
    presses[message] = press
end

local function find(name) return ZRUI.FindTrans(SceneObject.Find('UI_root').transform, name .. '_uiwindow') end

-- "buttons" has a function for each button of the template: "wait" is called by "wait_btn", with the transform that
-- was pressed, since each row of a list may have such a button. Where several scripts give one for the same button,
-- the one of them that opened the window last hears it.
function Window.New(name, buttons)
    Manager.RegistPlugin(name, 0)
    Manager.PluginRegister()
    local window = setmetatable({name = name, buttons = buttons or {}}, Window)
    for button, press in pairs(window.buttons) do
        local message = message_of(name, button)
        hear(message, presses[message] or press)
    end
    return window
end

-- The client lets go of closed windows, so it is looked up each time.
function Window:IsOpen()
    local place = find(self.name)
    return place ~= nil and place.object.activeSelf
end

function Window:Open()
    local was_open = self:IsOpen()
    for button, press in pairs(self.buttons) do hear(message_of(self.name, button), press) end
    ZRUtil.BroadcastMsgToClientWithParam(self.name .. ':action_open', {})
    self.place = find(self.name)
    local view = was_open and ZRUI.GetComponent('WindowBaseView', self.place)
    if view then view.window_depth = view.window_depth end  -- comes to the front
    for button in pairs(self.place and not self.is_checked and self.buttons or {}) do
        button = button .. '_btn'
        if not ZRUI.FindTrans(self.place, button) then
            LogScriptWarning(('the window %s has no button "%s"'):format(self.name, button))
        end
    end
    self.is_checked = true
end

function Window:Close()
    local place = self.place and find(self.name)
    if place then place.object:SetActive(false) end
end

function Window:Write(path, text)
    local is_written, reason = pcall(ZRUI.SetText, {text}, self.place, path)
    if not is_written then error(reason, 2) end  -- report it at the caller's line
end

function Window:Show(path, is_shown) ZRUI.SetActiveSelf(is_shown, self.place, path) end

return Window
