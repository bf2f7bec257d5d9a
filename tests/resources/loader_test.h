#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "content_device.h"
#include "core/bus/bin_database.h"
#include "core/bus/manager.h"
#include "platform/system/zip_archive.h"
#include "platform/toolkit/describe.h"
#include "resources/describe_resources.h"
#include "resources/res_mgr.h"
#include "resources/resource_manager.h"

namespace game {

// A client in the game, with loaders, built-in assets and content packages.
class LoaderTest : public ContentUpdate {
  protected:
    LoaderTest() {
        engine::DescribeToolkit();
        DescribeResources();
        engine::Device::Change([this](engine::DeviceFacts& facts) {
            facts.builtin_folder = m_folder / "builtin";
            facts.processor_frequency = 3000;
            facts.system_memory = 8000;
        });
        Manager::CreateManagerObj();
        m_place = engine::SceneObject::Create("place");
    }
    ~LoaderTest() override {
        ResMgr::UnInit();
        ResourceManager::UnInit();

        ResourceManager::HandedIn() = {};
    }

    // Can be called again within a test, as after a change of device facts. It marks the login as
    // over, so a test that wants that unset must do so afterwards.
    void Start() const {
        Session::End();
        BinDatabase::SetLoginOver(true);
        Manager::CreateManagerObj();
        ResourceManager::Init();
        ResMgr::Init();
    }

    void WriteBuiltin(const std::string& file, const std::string& bytes = "{}") const {
        const std::filesystem::path path = m_folder / ("builtin/" + file);
        std::filesystem::create_directories(path.parent_path());
        engine::ReplaceWholeFile(path, bytes);
    }
    static standin::ContentFile Bundle(const std::string& path,
                                       const std::map<std::string, std::string>& files, bool needed = true) {
        engine::ZipWriter bundle(1);
        for (const auto& [name, bytes] : files)
            bundle.AddBytes(name, bytes);
        return {BundleName(path) + (needed ? "---.force" : "---"), bundle.MakeBytes(), needed};
    }
    // A bundle with one template of its own name.
    static standin::ContentFile Template(const std::string& path, bool needed = true) {
        // For prefab/ui/login this packs login.template.json. Without a slash, npos + 1 wraps to 0
        // and the whole path is the name.
        return Bundle(path, {{path.substr(path.rfind('/') + 1) + ".template.json", "{}"}}, needed);
    }
    // The first 24 bytes of a PNG, up to its width and height. Both are big-endian, so bytes 19
    // and 23 are their lowest ones and a size has to fit in one byte. The length is passed because
    // the text contains zeros.
    static std::string Png(char width, char height) {
        std::string bytes("\x89PNG\r\n\x1A\n\0\0\0\x0DIHDR\0\0\0\0\0\0\0\0", 24);
        bytes[19] = width;
        bytes[23] = height;
        return bytes;
    }

    // Notes the name of what arrives.
    ResMgr::ObjectHandler Note() {
        return [this](engine::Object* object) {
            const auto* scene_object = dynamic_cast<engine::SceneObject*>(object);
            m_notes.push_back(scene_object ? scene_object->name : object ? "asset" : "none");
        };
    }
    ResMgr::InstanceHandler NoteCopy() {
        return [this](const engine::Value& parameter, engine::Transform* copy) {
            m_notes.push_back(copy->Name() + parameter.Or<std::string>(""));
            m_copies.emplace_back(&copy->Owner());
        };
    }

    engine::SceneObject* m_place;
    std::vector<std::string> m_notes;
    Instances m_copies;
};

using Names = std::vector<std::string>;

}  // namespace game
