/*
 * Describes the JSON object type itself and leaves the rest to the functions of the folders.
 */
#include "core/describe_core.h"

#include "core/json/json_value.h"
#include "platform/engine/class_builder.h"

namespace game {

void DescribeCore() {
    engine::DescribeAll<JSONObject>();
    DescribeBus();
    DescribeScripts();
    DescribeFiles();
    DescribeSettings();
    DescribeLogs();
    DescribeSceneParts();
}

}  // namespace game
