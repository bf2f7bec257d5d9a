-- What the client tells the scripts of its own accord. It has one ear for all of it; here everybody gets theirs.

local Tidings = {}

local listeners = {}

ZRUtil.SetBroadcastMsgToLuaCbk(function(key, text)
    if listeners[key] then listeners[key](text) end
end)

function Tidings.On(key, listener) listeners[key] = listener end

return Tidings
