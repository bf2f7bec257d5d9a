-- Tables as JSON text, which the client's own parts like to be told in.

local Json = {nothing = {}}  -- the empty list; any other empty table is an object

function Json.Text(value)
    if type(value) == 'string' then return '"' .. value:gsub('[%c"\\]', function(letter)
        return ('\\u%04x'):format(letter:byte())
    end) .. '"' end
    if type(value) ~= 'table' then return tostring(value) end
    if value == Json.nothing then return '[]' end
    local parts = {}
    for _, entry in ipairs(value) do table.insert(parts, Json.Text(entry)) end
    if #parts > 0 then return '[' .. table.concat(parts, ',') .. ']' end
    for key, entry in pairs(value) do table.insert(parts, Json.Text(key) .. ':' .. Json.Text(entry)) end
    return '{' .. table.concat(parts, ',') .. '}'
end

return Json
