/*
 * Measures how long the log manager takes to make 1,000 click records, against printing and
 * enciphering 1,000 similar ones by hand, with a limit of 2. Both sides add the lengths of their
 * results to one sum, which is read at the end so that the work can't be dropped as unused.
 */
#include <cstdio>
#include <string>

#include "core/files/crypt_compress.h"
#include "core/logs/log_manager.h"
#include "platform/engine/class.h"
#include "platform/engine/scene.h"
#include "ratio.h"

namespace {

// A burst of clicks must not cost much more than what nobody can save: formatting and enciphering.
void RunBehaviour() {
    game::LogManager* manager = game::LogManager::Instance();
    size_t size = 0;
    bench::Time(
        "behaviour_record/format_and_cipher", 2,
        [&] {
            for (int i = 0; i < 1000; ++i)
                size += manager->GenCBLogString("other", "click_button:root/window/button", "", false).size();
        },
        [&] {
            for (int i = 0; i < 1000; ++i) {
                char text[600];
                // snprintf returns the length that the whole text needs, even when it had to cut
                // it, so the values must fit in 600 bytes for the view below to stay inside the
                // buffer. Count 7 prints as 007 and version 1.0 as 1.
                const int length = std::snprintf(
                    text, sizeof text,
                    R"({"ksid":%d,"active_sid":%d,"uid":%d,"aid":%d,"timestamp":%d,"did":"%s","os":"%s",)"
                    R"("device":"%s","app_id":"%s","client_version":"%g","platform":"android","app_version":"%s",)"
                    R"("meta_ver":"%s","cb_count":"%03d","log_type":"%s","operate":"%s"})",
                    1, 2, 3, 4, 5, "0123456789abcdef0123456789abcdef", "Linux_6.1", "Standard_PC",
                    "2020113001", 1.0, "1.0.0", "1.0.0", i, "other", "click_button:root/window/button");
                size += game::crypt_compress::Encipher({text, static_cast<size_t>(length)}).size();
            }
        });
    if (size == 0) std::puts("no records");
    engine::Scene::Clear();
}

const bench::Suite s_behaviour(RunBehaviour);

}  // namespace
