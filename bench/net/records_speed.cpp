// What a large reply over HTTP costs before anybody reads its tables.
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

#include "net/table_records.h"
#include "ratio.h"

namespace game {
namespace {

void RunRecords() {
    constexpr size_t kBody = 330;
    std::string reply;
    for (int i = 0; i < 300; ++i)
        reply += "[svr_table_" + std::to_string(i) +
                 ":0123456789abcdef:1750000000:0:" + std::to_string(kBody) + "]123456789" +
                 std::string(kBody, 'x');
    // Beside a scan that only looks for the brackets and copies every body once.
    bench::Time(
        "http records, against a bare scan", 4,
        [&] {
            std::vector<std::string> tables;
            StringSplit(reply, [&](const TableRecord& record) { tables.emplace_back(record.m_byte_data); });
            if (tables.size() != 300) std::abort();
        },
        [&] {
            std::vector<std::string> tables;
            const char* end = reply.data() + reply.size();
            for (const char* at = reply.data(); at < end;) {
                const auto* close =
                    static_cast<const char*>(std::memchr(at, ']', static_cast<size_t>(end - at)));
                if (!close) break;
                tables.emplace_back(close + 10, kBody);
                at = close + 10 + kBody;
            }
            if (tables.size() != 300) std::abort();
        });
}

const bench::Suite s_records(RunRecords);

}  // namespace
}  // namespace game
