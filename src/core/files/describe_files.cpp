/*
 * Makes the static functions of ZRFileUtil known to the engine under the names that scripts call,
 * and attaches texts on what some of their results mean. DescribeFiles is the entry point and
 * passes the class to the engine's DescribeAll.
 */
#include "core/describe_core.h"
#include "core/files/zr_file_util.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/manual.h"

namespace game {

void Describe(engine::Class<ZRFileUtil>& c) {
    // The two Exist functions, LoadBytes and both LoadStreamingAssets functions aren't in this
    // list, so they get no text about 0 and -1 here.
    for (const char* call : {"CreateDirectory", "DeleteFile", "AppendString", "SaveString", "LoadString",
                             "SaveBytes", "SaveEncryptString", "LoadEncryptString"})
        engine::SetMeaning(std::string("ZRFileUtil.") + call, "0 done, -1 failed");
    // SaveString already got the general text in the loop; this later call gives it the longer
    // one.
    engine::SetMeaning("ZRFileUtil.SaveString", "0 done, -1 failed; the file ends with a line break");
    c.Static("CreateDirectory", &ZRFileUtil::CreateDirectory)
        .Static("ExistDirectory", &ZRFileUtil::ExistDirectory)
        .Static("ExistFile", &ZRFileUtil::ExistFile)
        .Static("DeleteFile", &ZRFileUtil::DeleteFile)
        .Static("AppendString", &ZRFileUtil::AppendString)
        .Static("SaveString", &ZRFileUtil::SaveString)
        .Static("LoadString", &ZRFileUtil::LoadString)
        .Static("SaveBytes", &ZRFileUtil::SaveBytes)
        .Static("LoadBytes", &ZRFileUtil::LoadBytes)
        .Static("SaveEncryptString", &ZRFileUtil::SaveEncryptString)
        .Static("LoadEncryptString", &ZRFileUtil::LoadEncryptString)
        .Static("LoadStreamingAssetsString", &ZRFileUtil::LoadStreamingAssetsString)
        .Static("LoadStreamingAssetsBytes", &ZRFileUtil::LoadStreamingAssetsBytes)
        .ForScripts();
}

void DescribeFiles() {
    engine::DescribeAll<ZRFileUtil>();
}

}  // namespace game
