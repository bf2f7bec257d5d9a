-- JSON, in which the client's own parts like to be told, and in which the server's tables come.

local Json = {nothing = {}}  -- the empty list; any other empty table is an object

local function digits(number)  -- the shortest text that reads back as the same number
    if type(number) == 'cdata' then return tostring(number):match('^-?%d+') end
    local short = ('%.14g'):format(number)
    return tonumber(short) == number and short or ('%.17g'):format(number)
end

local function write(value)
    local kind = type(value)
    if kind == 'string' then return '"' .. value:gsub('[%c"\\]', function(letter)
        return ('\\u%04x'):format(letter:byte())
    end) .. '"' end
    if kind == 'number' and (value ~= value or math.abs(value) == math.huge) then kind = 'number without end' end
    if kind == 'number' or kind == 'cdata' then return digits(value) end
    if kind == 'boolean' or kind == 'nil' then return tostring(value) end
    if kind ~= 'table' then error('Json.Text: there is no JSON for a ' .. kind, 0) end
    if value == Json.nothing then return '[]' end
    local parts, count = {}, 0
    for _, entry in ipairs(value) do table.insert(parts, write(entry)) end
    for _ in pairs(value) do count = count + 1 end
    if #parts > 0 and #parts < count then error('Json.Text: a list has a hole, or names beside its entries', 0) end
    if #parts > 0 then return '[' .. table.concat(parts, ',') .. ']' end
    for key, entry in pairs(value) do
        table.insert(parts, write(tostring(key)) .. ':' .. write(entry))
    end
    table.sort(parts)  -- equal tables, equal texts
    return '{' .. table.concat(parts, ',') .. '}'
end

function Json.Text(value)
    local is_written, text = pcall(write, value)
    return is_written and text or error(text, 2)
end

local P, R, S, V = lpeg.P, lpeg.R, lpeg.S, lpeg.V
local C, Cc, Cf, Cg, Cs, Ct = lpeg.C, lpeg.Cc, lpeg.Cf, lpeg.Cg, lpeg.Cs, lpeg.Ct

local function letter(code)  -- in UTF-8
    if code >= 0xD800 and code < 0xE000 then code = 0xFFFD end  -- a lone surrogate becomes the replacement character
    local function tail(shift) return 0x80 + math.floor(code / shift) % 0x40 end
    if code < 0x80 then return string.char(code) end
    if code < 0x800 then return string.char(0xC0 + math.floor(code / 0x40), tail(1)) end
    if code < 0x10000 then return string.char(0xE0 + math.floor(code / 0x1000), tail(0x40), tail(1)) end
    return string.char(0xF0 + math.floor(code / 0x40000), tail(0x1000), tail(0x40), tail(1))
end

-- Long ids by their digits: equal ones are the same object, so that a table finds what it holds under them.
local long_ids = setmetatable({}, {__mode = 'v'})

local function exact(digits)
    local number = tonumber(digits)
    if math.abs(number) < 2^53 or number <= -2^63 or digits:find('[.eE]') then return number end
    local id = long_ids[digits]
    if id then return id end
    -- As a number, the largest signed one is 2^63, too.
    local is_signed = number < 2^63 or number == 2^63 and digits <= '9223372036854775807'
    local read = load('return ' .. digits .. (is_signed and 'LL' or 'ULL'))
    if not read then return number end  -- more than 64 bits
    id = read()
    long_ids[digits] = id
    return id
end

local space = S(' \t\r\n')^0
local hex = R('09', 'af', 'AF')
local function unit(first) return '\\u' * C(first * hex * hex) end  -- of an escaped letter, some need two
local escaped =
    unit(S('Dd') * S('89ABab')) * unit(S('Dd') * R('CF', 'cf')) / function(high, low)
        return letter(0x10000 + (tonumber(high, 16) - 0xD800) * 0x400 + tonumber(low, 16) - 0xDC00)
    end
    + unit(hex * hex) / function(code) return letter(tonumber(code, 16)) end
    + P('\\') * C(S('"\\/bfnrt')) / {
        ['"'] = '"', ['\\'] = '\\', ['/'] = '/', b = '\b', f = '\f', n = '\n', r = '\r', t = '\t',
    }
local text = '"' * Cs((escaped + (1 - S('"\\')))^0) * '"' * space
local number = C(P('-')^-1 * R('09')^1 * ('.' * R('09')^1)^-1 * (S('eE') * S('+-')^-1 * R('09')^1)^-1) / exact
local function listed(entry) return (entry * (',' * space * entry)^0)^-1 end
local grammar = space * P {
    'value',
    value = text + (number + 'true' * Cc(true) + 'false' * Cc(false) + 'null' * Cc(nil)) * space
        + V('list') + V('object'),
    list = '[' * space * Ct(listed(V('value'))) * ']' * space,
    object = '{' * space * Cf(Ct('') * listed(Cg(text * ':' * space * V('value'))), rawset) * '}' * space,
} * -1

-- The value that a text stands for; nil when it is no JSON.
function Json.Value(source) return (grammar:match(source)) end

return Json
