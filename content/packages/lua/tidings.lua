-- What the client tells the scripts of its own accord. It has one ear for all of it; here everybody gets theirs.

local Tidings = {}

local listeners = {}

ZRUtil.SetBroadcastMsgToLuaCbk(function(key, text)
    local all = listeners[key] or {}
    for i = 1, #all do StartCoroutine(all[i], text) end  -- whose errors are told, other than those of this function
end)

-- All listeners of a message are called, in the order in which they came.
function Tidings.On(key, listener)
    listeners[key] = listeners[key] or {}
    table.insert(listeners[key], listener)
end

return Tidings
