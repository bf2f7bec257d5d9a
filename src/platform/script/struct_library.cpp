// struct.pack(format, ...), struct.unpack(format, bytes[, start]), struct.size(format)
//
//   <  >  =      little, big, native byte order         !n   align to n bytes (8 without n)
//   x            a zero byte                            b B  signed and unsigned byte
//   h H          2 bytes                                l L  8 bytes
//   i I [n]      n bytes, 4 without n                   T    size, 8 bytes
//   f d          single and double precision            s    text up to a zero byte
//   cn           n characters; c0 takes its length from the number before it

#include <bit>
#include <cstdlib>
#include <cstring>
#include <string>

#include "platform/script/libraries.h"
#include "platform/script/marshal.h"
#include "platform/system/read_number.h"

namespace engine {
namespace {

// Reads a format string option by option for Pack, Unpack and Size. The byte order and the
// alignment last until another option changes them, so one Format must serve the whole call. The
// text belongs to Lua and stays valid while it is argument 1.
struct Format {
    const char* at;
    bool big = std::endian::native == std::endian::big;
    size_t align = 1;

    struct Item {
        char kind;  // 0 at the end
        size_t size = 0;
        size_t padding = 0;
    };

    // The decimal number at the current place, or the fallback where no digit stands. Reading
    // stops once the value reaches 1,000,000,000, so it can't overflow; a digit left over is then
    // taken for an option and refused.
    size_t Number(size_t fallback) {
        if (*at < '0' || *at > '9') return fallback;
        size_t value = 0;
        while (*at >= '0' && *at <= '9' && value < 1'000'000'000)
            value = value * 10 + static_cast<size_t>(*at++ - '0');
        return value;
    }

    // The next item for data that begins at the given offset. Raises a Lua error: nothing may need an end.
    Item Next(lua_State* L, size_t offset) {
        while (true) {
            char kind = *at;
            // The end isn't stepped over, so a further call would find it again.
            if (!kind) return {0};
            ++at;
            Item item{kind};
            switch (kind) {
                case ' ':
                    continue;
                case '<':
                    big = false;
                    continue;
                case '>':
                    big = true;
                    continue;
                case '=':
                    big = std::endian::native == std::endian::big;
                    continue;
                case '!':
                    align = Number(8);
                    // A power of two shares no bit with the number below it: 8 & 7 is 0, while 12
                    // & 11 is 8 and raises the error.
                    if (align == 0 || align > 16 || (align & (align - 1)))
                        luaL_error(L, "alignment is not a power of two up to 16");
                    continue;
                case 'x':
                case 'b':
                case 'B':
                    item.size = 1;
                    break;
                case 'h':
                case 'H':
                    item.size = 2;
                    break;
                case 'l':
                case 'L':
                case 'T':
                case 'd':
                    item.size = 8;
                    break;
                case 'f':
                    item.size = 4;
                    break;
                case 'i':
                case 'I':
                    item.size = Number(4);
                    // Pack and Unpack hold a number in an array of eight bytes, which a larger
                    // size would overrun.
                    if (item.size == 0 || item.size > 8)
                        luaL_error(L, "integral size %d is not from 1 to 8", static_cast<int>(item.size));
                    break;
                case 'c':
                    item.size = Number(1);
                    // Characters return before the padding is worked out: text is never aligned,
                    // whatever its length.
                    return item;
                case 's':
                    return item;
                default:
                    luaL_error(L, "invalid format option '%c'", kind);
            }
            // An item is aligned to its own size or to the limit set by "!", whichever is smaller.
            // With "!4" a double begins at a multiple of 4. At offset 5 a step of 4 gives (4 - 1)
            // % 4 = 3 bytes of padding, at offset 8 it gives 4 % 4 = 0. A step that is no power of
            // two, as for "i3" under "!4", gets none.
            size_t step = std::min(item.size, align);
            if (kind != 'x' && step > 1 && (step & (step - 1)) == 0)
                item.padding = (step - offset % step) % step;
            return item;
        }
    }
};

// Swapping is its own reverse, so the same call serves for writing and for reading.
void Order(unsigned char* bytes, size_t size, bool big) {
    if (big != (std::endian::native == std::endian::big)) std::reverse(bytes, bytes + size);
}

// The 64 bits to pack for an argument, signed or unsigned alike. Digits in a string are tried as
// signed first, then as unsigned: "18446744073709551615" gives the bits of -1.
int64_t IntegerAt(lua_State* L, int index) {
    if (lua_type(L, index) == LUA_TSTRING) {  // its digits may be more than a double holds
        if (const auto exact = ReadNumber<int64_t>(lua_tostring(L, index))) return *exact;
        if (const auto exact = ReadNumber<uint64_t>(lua_tostring(L, index)))
            return static_cast<int64_t>(*exact);
    }
    if (lua_isnumber(L, index)) {
        // Numbers from 2^63 up to 2^64 go through the unsigned type, as a direct cast to the
        // signed one would be undefined. What fits neither range, NaN included, becomes 0.
        double number = lua_tonumber(L, index);
        return number >= 9223372036854775808.0 && number < 18446744073709551616.0
                   ? static_cast<int64_t>(static_cast<uint64_t>(number))
               : number >= -9223372036854775808.0 && number < 9223372036854775808.0
                   ? static_cast<int64_t>(number)
                   : 0;
    }
    // Neither a number nor text that reads as one: a 64-bit integer value is still accepted, and
    // luaL_argerror doesn't return for the rest.
    const Value value = ToArgument(L, index);
    if (value.GetKind() != Value::Kind::Integer) luaL_argerror(L, index, "number expected");
    return value.RawInteger();
}

// Leaves the stack as it was, which Pack relies on while its buffer is in use.
double NumberAt(lua_State* L, int index) {
    if (lua_isnumber(L, index)) return lua_tonumber(L, index);
    // A 64-bit integer tells its digits, and "LL" or "ULL" behind them.
    if (ToArgument(L, index).GetKind() != Value::Kind::Integer || !luaL_callmeta(L, index, "__tostring"))
        return luaL_checknumber(L, index);
    // strtod stops at the first character that can't belong to the number, so "5ULL" gives 5. The
    // text must be read before the pop, after which Lua may free it.
    const double number = std::strtod(lua_tostring(L, -1), nullptr);
    lua_pop(L, 1);
    return number;
}

int Pack(lua_State* L) {
    Format format{luaL_checkstring(L, 1)};
    luaL_Buffer buffer;
    // Arguments are read before the buffer takes the top of the stack.
    int argument = 2;
    // Counts from the start of the packed string, so alignment refers to that and not to an
    // address in memory.
    size_t offset = 0;
    luaL_buffinit(L, &buffer);
    while (true) {
        Format::Item item = format.Next(L, offset);
        if (!item.kind) break;
        for (size_t i = 0; i < item.padding; ++i)
            luaL_addchar(&buffer, '\0');
        offset += item.padding;
        // Zeros from the start: "x" writes one of them without setting anything.
        unsigned char bytes[8] = {};
        switch (item.kind) {
            case 'x':
                break;
            case 'f': {
                auto value = static_cast<float>(NumberAt(L, argument++));
                std::memcpy(bytes, &value, 4);
                Order(bytes, 4, format.big);
                break;
            }
            case 'd': {
                double value = NumberAt(L, argument++);
                std::memcpy(bytes, &value, 8);
                Order(bytes, 8, format.big);
                break;
            }
            case 's':
            case 'c': {
                size_t length;
                const char* text = luaL_checklstring(L, argument, &length);
                // "s" and "c0" take the whole text, "cn" its first n characters: "c3" makes "hel"
                // of "hello" and refuses "hi". "c0" writes no length; the script packs that as a
                // number before it.
                size_t wanted = item.kind == 's' || item.size == 0 ? length : item.size;
                luaL_argcheck(L, length >= wanted, argument, "string too short");
                ++argument;
                luaL_addlstring(&buffer, text, wanted);
                if (item.kind == 's') luaL_addchar(&buffer, '\0');
                offset += wanted + (item.kind == 's');
                // Text is already in the buffer and counted, with its closing zero for "s", so the
                // common end below must be passed over.
                continue;
            }
            default: {
                // All integer options. Only the low bytes are kept: 300 packed as "b" becomes 44.
                // Shifting gives the same result on any machine, so Order isn't needed: 0x0102 as
                // "h" is written 02 01 in little order and 01 02 in big.
                auto value = static_cast<uint64_t>(IntegerAt(L, argument++));
                for (size_t i = 0; i < item.size; ++i)
                    bytes[format.big ? item.size - 1 - i : i] = static_cast<unsigned char>(value >> (8 * i));
            }
        }
        luaL_addlstring(&buffer, reinterpret_cast<char*>(bytes), item.size);
        offset += item.size;
    }
    luaL_pushresult(&buffer);
    return 1;
}

int Unpack(lua_State* L) {
    Format format{luaL_checkstring(L, 1)};
    size_t length;
    const char* data = luaL_checklstring(L, 2, &length);
    lua_Integer start = luaL_optinteger(L, 3, 1);
    // A start just behind the last byte is allowed, for a format that needs no more data.
    luaL_argcheck(L, start >= 1 && static_cast<size_t>(start) - 1 <= length, 3, "out of the data");
    size_t offset = static_cast<size_t>(start) - 1;
    int results = 0;
    while (true) {
        Format::Item item = format.Next(L, offset);
        if (!item.kind) break;
        luaL_checkstack(L, 10, "too many results");  // as PushValue needs
        // The offset never exceeds the length, so this subtraction can't wrap around, as a sum
        // with a huge size might. Each step forward below is checked first to keep that so.
        if (item.padding > length - offset) return luaL_error(L, "data string too short");
        offset += item.padding;
        if (item.kind == 's') {
            const void* end = std::memchr(data + offset, 0, length - offset);
            if (!end) return luaL_error(L, "unfinished string in data");
            size_t size = static_cast<size_t>(static_cast<const char*>(end) - data) - offset;
            lua_pushlstring(L, data + offset, size);
            // Goes past the closing zero, which isn't part of the result.
            offset += size + 1;
            ++results;
            continue;
        }
        if (item.kind == 'c' && item.size == 0) {
            // The result before it is the length and is taken back: "bc0" on the bytes 3, "abc"
            // reads 3, drops it and returns "abc" and the next place, 5.
            if (results == 0 || !lua_isnumber(L, -1))
                return luaL_error(L, "format 'c0' needs a previous size");
            double size = lua_tonumber(L, -1);
            lua_pop(L, 1);
            --results;
            // Written as a negation so that NaN fails too, before the cast to size_t.
            if (!(size >= 0 && size <= static_cast<double>(length)))
                return luaL_error(L, "data string too short");
            item.size = static_cast<size_t>(size);
        }
        if (item.size > length - offset) return luaL_error(L, "data string too short");
        unsigned char bytes[8] = {};
        // Characters are left out, since their size may exceed the eight bytes.
        if (item.kind != 'c') std::memcpy(bytes, data + offset, item.size);
        switch (item.kind) {
            case 'x':
                offset += 1;
                // Leaves the switch and the rest of the round: a skipped byte is no result.
                continue;
            case 'c':
                lua_pushlstring(L, data + offset, item.size);
                break;
            case 'f': {
                float value;
                Order(bytes, 4, format.big);
                std::memcpy(&value, bytes, 4);
                lua_pushnumber(L, value);
                break;
            }
            case 'd': {
                double value;
                Order(bytes, 8, format.big);
                std::memcpy(&value, bytes, 8);
                lua_pushnumber(L, value);
                break;
            }
            default: {
                uint64_t value = 0;
                for (size_t i = 0; i < item.size; ++i)
                    value |= uint64_t{bytes[format.big ? item.size - 1 - i : i]} << (8 * i);
                // Lower-case options are the signed ones.
                bool is_signed = item.kind >= 'a' && item.kind <= 'z';
                // Carries the sign into the upper bytes: 0xFFFE read as "h" has bit 15 set and
                // becomes -2. Eight bytes need no filling, and a shift by 64 would be undefined.
                if (is_signed && item.size < 8 && value >> (8 * item.size - 1))
                    value |= ~uint64_t{0} << (8 * item.size);
                // Too large for int64_t, which only eight unsigned bytes can be. The function kept
                // in the registry makes an object, and the value is written straight into its
                // memory.
                if (!is_signed && value >> 63) {
                    lua_rawgeti(L, LUA_REGISTRYINDEX, ScriptCore::Of(L).make_unsigned);
                    lua_call(L, 0, 1);
                    std::memcpy(const_cast<void*>(lua_topointer(L, -1)), &value, sizeof value);
                } else {
                    PushValue(L, Value::OfInteger(static_cast<int64_t>(value)));
                }
            }
        }
        offset += item.size;
        ++results;
    }
    // The place of the first byte not read, counted from 1, which a script can pass as the start
    // of its next call.
    lua_pushinteger(L, static_cast<lua_Integer>(offset) + 1);
    return results + 1;
}

// Adds up padding and sizes from offset 0, as Pack does: "!4bi" takes 1 + 3 + 4 = 8 bytes. Items
// whose length depends on the data are refused.
int Size(lua_State* L) {
    Format format{luaL_checkstring(L, 1)};
    size_t offset = 0;
    while (true) {
        Format::Item item = format.Next(L, offset);
        if (!item.kind) break;
        if (item.kind == 's') return luaL_error(L, "variable-size format in size");
        if (item.kind == 'c' && item.size == 0) return luaL_error(L, "variable-length format in size");
        offset += item.padding + item.size;
    }
    lua_pushinteger(L, static_cast<lua_Integer>(offset));
    return 1;
}

}  // namespace

// Leaves the new table on the stack as its result; without a name, luaL_register fills that table
// and sets no global.
int OpenStruct(lua_State* L) {
    static const luaL_Reg kFunctions[] = {
        {"pack", Pack}, {"unpack", Unpack}, {"size", Size}, {nullptr, nullptr}};
    lua_newtable(L);
    luaL_register(L, nullptr, kFunctions);
    return 1;
}

}  // namespace engine
