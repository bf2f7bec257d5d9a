/*
 * Gives tests of client code a device whose folders all lie below one temporary folder, and sets
 * the global switches to known values before and after each test. The constructor sets up the
 * device first, then the switches, then the table store. Device and switches are shared by the
 * whole process, so whatever a derived test changes must be put back here.
 */
#pragma once

#include <filesystem>
#include <string>

#include "core/bus/bin_database.h"
#include "core/bus/session.h"
#include "core/files/crypt_compress.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "core/settings/url_replace_model.h"
#include "core/settings/util_user_data.h"
#include "engine_test.h"
#include "platform/system/device.h"
#include "platform/system/whole_file.h"
#include "temporary_folder.h"

// A device of its own with empty folders, and the switches as a new build has them.
class ClientTest : public EngineTest {
  protected:
    ClientTest() {
        engine::Device::Load("");
        engine::Device::Change([this](engine::DeviceFacts& facts) {
            facts.persistent_folder = MakeFolder("data");
            facts.streaming_assets_folder = MakeFolder("streaming");
            facts.builtin_folder = MakeFolder("builtin");
            facts.temporary_folder = folder.Path();
            facts.language = "English";
        });
        ResetSwitches();
        game::Const::THROW_CATCHED_EXCEPTION = false;  // other tests look into the queue of reports
        game::BinDatabase::Init();
    }
    ~ClientTest() override {
        // The scene goes first, while the session, device and switches that its objects may still
        // use are in place.
        engine::Scene::Clear();
        game::Session::End();
        engine::Device::Load("");
        ResetSwitches();
        // ResetSwitches() leaves this one out, so constructor and destructor set it by hand. It
        // stays on for tests without this fixture.
        game::Const::THROW_CATCHED_EXCEPTION = true;
        game::BinDatabase::Init();
    }

    // A file below the test's folder, made with the folders it needs.
    void Write(const std::string& name, const std::string& text) const {
        std::filesystem::create_directories(std::filesystem::path(folder / name).parent_path());
        engine::ReplaceWholeFile(folder / name, text);
    }
    std::string Read(const std::string& name) const { return engine::ReadWholeFile(folder / name); }
    bool Exists(const std::string& name) const { return std::filesystem::exists(folder / name); }

    // As a member it exists before the constructor's body fills the device, and it outlives the
    // destructor's body.
    TemporaryFolder folder;

  private:
    std::string MakeFolder(const char* name) const {
        std::filesystem::create_directories(folder / name);
        return folder / name;
    }
    // A switch without a line here would carry its value over into the next test.
    static void ResetSwitches() {
        using game::Const;
        Const::IS_RELEASE = true;
        Const::IS_IPAD = false;
        Const::LOG_CLOSE = false;
        Const::CLIENT_VERSION = 1;
        Const::META_VERSION = "1.0";
        Const::APP_ID = game::setting::kAppId.fallback;
        Const::S_BUILD_VERSION_TIME = 0;
        Const::S_BUGLY_APP_ID.clear();
        Const::S_CLIENT_AD_VERSION.clear();
        game::UrlReplaceModel::BACKSTAGE_SELECT = game::BACKSTAGE_SELECT_TYPE::dev;
        game::UtilUserData::Init();
        game::UtilUserData::SetUserId(0);
    }
};
