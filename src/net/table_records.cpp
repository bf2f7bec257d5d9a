/*
 * Cuts a text of tables into records and passes each to a callback as views into that text. A
 * record is a head in square brackets, nine skipped bytes and a body whose length the head states.
 * StringSplit finds the brackets and ReadHead checks the fields between them. The scan goes on
 * behind the body, so brackets inside a body do not count. Records passed on before a broken one
 * stay delivered.
 */
#include "net/table_records.h"

#include <algorithm>
#include <array>
#include <string>

#include "core/logs/debuger.h"
#include "platform/system/read_number.h"

namespace game {
namespace {

constexpr size_t kSkipped = 9;
constexpr int32_t kEnciphered = 1;

struct Head {
    std::string_view name;
    int32_t en_flag = 0;
    int64_t length = 0;
};

bool ReadHead(std::string_view text, Head& head) {
    std::array<std::string_view, 5> fields;
    size_t count = 0;
    // A start equal to the size still counts as a field, an empty one. Text after a fifth colon is
    // ignored.
    for (size_t start = 0; count < fields.size() && start <= text.size(); ++count) {
        const size_t end = std::min(text.find(':', start), text.size());
        fields[count] = text.substr(start, end - start);
        start = end + 1;
    }
    if (count < fields.size()) return false;
    head.name = fields[0];
    // The time is not used, but where it is no number the record is broken.
    const auto time = engine::ReadNumber<int64_t>(fields[2]);
    const auto en_flag = engine::ReadNumber<int32_t>(fields[3]);
    const auto length = engine::ReadNumber<int64_t>(fields[4]);
    if (!time || !en_flag || !length) return false;
    head.en_flag = *en_flag;
    head.length = *length;
    // StringSplit takes the two quotes off this length as an unsigned number, so an enciphered
    // body shorter than 2 has to be refused here.
    return head.length >= (head.en_flag == kEnciphered ? 2 : 0);
}

}  // namespace

std::string_view NameOf(SPLIT_ERROR error) {
    constexpr std::string_view kNames[] = {"NORMAL", "HEADER_OUT_OF_INDEX", "DATA_OUT_OF_INDEX",
                                           "FORMAT_ERR"};
    // The codes are zero or negative, so their negated values index the names, whose order must
    // match.
    return kNames[-static_cast<int32_t>(error)];
}

SPLIT_ERROR StringSplit(std::string_view bytes, const std::function<void(const TableRecord&)>& take,
                        size_t begin) {
    constexpr size_t kNone = std::string_view::npos;
    size_t start = kNone;  // of the record's head
    for (size_t at = 0; at < bytes.size() && bytes[at] != '\0'; ++at) {
        if (bytes[at] == '[') start = at;
        if (bytes[at] != ']') continue;
        // A closing bracket without an opening one, or an empty pair, is no record and is passed
        // over.
        if (start == kNone || at == start + 1) {
            start = kNone;
            continue;
        }
        const std::string_view text = bytes.substr(start + 1, at - start - 1);
        Head head;
        if (!ReadHead(text, head)) {
            const std::string place =
                "start_idx=" + std::to_string(begin + start) + ", count=" + std::to_string(begin + at);
            const bool is_short = std::ranges::count(text, ':') < 4;
            Debuger::LogError(is_short ? "data header error:<" + std::string(text) + ">, " + place
                                       : place + ", str_tmp=" + std::string(text));
            if (!is_short) Debuger::LogError("time, flag and length of a table are whole numbers");
            return SPLIT_ERROR::FORMAT_ERR;
        }
        const size_t body = at + 1 + kSkipped;
        if (body > bytes.size() || static_cast<uint64_t>(head.length) > bytes.size() - body)
            return SPLIT_ERROR::DATA_OUT_OF_INDEX;
        const auto length = static_cast<size_t>(head.length);
        // An enciphered body stands in quotes.
        const bool quoted = head.en_flag == kEnciphered;
        take({head.name, head.en_flag,
              quoted ? bytes.substr(body + 1, length - 2) : bytes.substr(body, length)});
        // Stops one byte short of the next record, because the loop adds one. With an empty body
        // that is the last skipped byte.
        at = body + length - 1;
        start = kNone;
    }
    return SPLIT_ERROR::NORMAL;
}

}  // namespace game
