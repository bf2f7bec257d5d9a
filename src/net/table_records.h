#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

namespace game {

// One table in a reply over HTTP, as it lies there: "[name:md5:timestamp:enciphered:length]", nine bytes that
// mean nothing, and the body.
struct TableRecord {
    std::string_view m_table_name;
    int32_t m_en_flag = 0;
    std::string_view m_byte_data;
};

enum class SPLIT_ERROR : int32_t {
    NORMAL = 0,
    HEADER_OUT_OF_INDEX = -1,
    DATA_OUT_OF_INDEX = -2,
    FORMAT_ERR = -3
};
std::string_view NameOf(SPLIT_ERROR error);

// Hands out the records in order, up to a zero byte or the end; those before a broken one are still
// delivered. Offsets in error messages count from the start of the reply, `begin` bytes earlier.
SPLIT_ERROR StringSplit(std::string_view bytes, const std::function<void(const TableRecord&)>& take,
                        size_t begin = 0);

}  // namespace game
