-- A window of the game: the template prefab/ui/ui_window/NAME_uiwindow, filled and heard by its name.

local Window = {}
Window.__index = Window

local openers = {}  -- by name: whoever opened the window last, and hears its buttons
local heard = {}

local function hear(name, button)
    local key = name .. ':action_' .. button .. '_btn'
    if heard[key] then return end
    heard[key] = true
    MsgManager.AddListener(key, function(message)
        local press = openers[name].presses[button]
        if not press then return end
        press(message and message.button)
        return true, true  -- heard, and nobody else is asked
    end)
end

local function find(name) return ZRUI.FindTrans(SceneObject.Find('UI_root').transform, name .. '_uiwindow') end

-- "buttons" has a function for each button of the template: "wait" is called by "wait_btn", with the transform that
-- was pressed, since each row of a list may have such a button.
function Window.New(name, buttons)
    Manager.RegistPlugin(name, 0)
    Manager.PluginRegister()
    local window = setmetatable({name = name, presses = {}}, Window)
    openers[name] = openers[name] or window
    for button, press in pairs(buttons or {}) do
        window.presses[button] = press
        hear(name, button)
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
    if next(self.presses) then openers[self.name] = self end
    ZRUtil.BroadcastMsgToClientWithParam(self.name .. ':action_open', {})
    self.place = find(self.name)
    local view = was_open and ZRUI.GetComponent('WindowBaseView', self.place)
    if view then view.window_depth = view.window_depth end  -- comes to the front
    for button in pairs(self.place and not self.is_checked and self.presses or {}) do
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
