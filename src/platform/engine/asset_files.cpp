/*
 * Turns files into engine objects. The end of a file's name picks a row of kFileKinds, which says
 * what classes the file can answer for and how to make the object. Load, LoadAll and background
 * requests meet in LoadFile, which keeps one object per file; making it can lead back into Load
 * through the links it is handed. A background request reads on another thread, and makes the
 * object only when IsDone or Get is called in a later frame.
 */
#include "platform/engine/asset_files.h"

#include <algorithm>

#include "platform/engine/class_builder.h"
#include "platform/engine/component.h"
#include "platform/engine/content_fault.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/log.h"

namespace engine {
namespace {

// What a file becomes follows from the end of its name.
struct FileKind {
    std::string_view suffix;
    Object* (*make)(const std::string& name, std::string bytes, const AssetLinks& links);
    bool (*serves)(const ClassInfo& kind);
};

template <class... T>
bool IsOneOf(const ClassInfo& kind) {
    return ((&kind == &ClassOf<T>()) || ...);
}

// Textures and audio clips tell their own facts.
template <class T>
Object* MakeMedia(const std::string& name, std::string bytes, const AssetLinks&) {
    auto media = std::make_unique<T>();
    media->name = name;
    // Scene doesn't have the object yet, so the throw frees it.
    if (!media->Read(bytes)) throw InputOutputError("damaged");
    return Scene::Keep(std::move(media));
}

Object* MakeText(const std::string& name, std::string bytes, const AssetLinks&) {
    auto* text = Scene::Make<TextAsset>();
    text->name = name;
    text->bytes = std::move(bytes);
    return text;
}

// The first row that matches wins. The empty suffix ends every name, so its row must stay last,
// and KindOf relies on it to find a row for any file.
const FileKind kFileKinds[] = {
    {".template.json",
     [](const std::string& name, std::string bytes, const AssetLinks& links) -> Object* {
         return ReadTemplate(name, bytes, links);
     },
     [](const ClassInfo& kind) {
         return IsOneOf<Object, SceneObject>(kind) || kind.IsA(ClassOf<Component>());
     }},
    {".asset.json",
     [](const std::string& name, std::string bytes, const AssetLinks& links) {
         return ReadAsset(name, bytes, links);
     },
     [](const ClassInfo& kind) { return IsOneOf<Object>(kind) || kind.IsA(ClassOf<Asset>()); }},
    {".png", MakeMedia<Texture>, IsOneOf<Object, Asset, Texture, Sprite>},
    {".wav", MakeMedia<AudioClip>, IsOneOf<Object, Asset, AudioClip>},
    {"", MakeText, IsOneOf<Object, Asset, TextAsset>},
};

const FileKind& KindOf(std::string_view file) {
    return *std::ranges::find_if(kFileKinds,
                                 [&](const FileKind& kind) { return file.ends_with(kind.suffix); });
}

std::string_view FileName(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}

// "ui/door.template.json" gives "ui/door". In other names the last dot counts, unless a slash
// follows it: "v1.2/readme" stays whole.
std::string_view WithoutExtension(std::string_view file) {
    std::string_view suffix = KindOf(file).suffix;
    if (!suffix.empty()) return file.substr(0, file.size() - suffix.size());
    size_t dot = file.rfind('.');
    return dot == std::string_view::npos || file.find('/', dot) != std::string_view::npos
               ? file
               : file.substr(0, dot);
}

Sprite* WholeSprite(Texture& texture) {
    auto* sprite = Scene::Make<Sprite>();
    sprite->name = texture.name;
    sprite->texture = &texture;
    sprite->rect = {0, 0, static_cast<float>(texture.width), static_cast<float>(texture.height)};
    return sprite;
}

// The object as the wanted kind; of a template also one of its components.
Object* Fit(Object* object, const ClassInfo& kind) {
    if (!object || &kind == &ClassOf<Object>() || object->Class().IsA(kind)) return object;
    auto* tree = dynamic_cast<SceneObject*>(object);
    // Null when the template has no such component; Load then tries the next file.
    return tree ? tree->Get(kind) : nullptr;
}

char LowerLetter(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
}

}  // namespace

// Changes ASCII letters only and keeps the length, which FolderFiles relies on when it walks down
// a path.
std::string FileNames::Lower(std::string_view text) {
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(), LowerLetter);
    return lower;
}

void FileNames::Add(const std::string& file, std::string_view name) {
    const std::string whole = Lower(name);
    std::string bare = Lower(WithoutExtension(name));
    // "Door.png" is entered as "door" and "door.png", a name without extension just once.
    if (bare != whole) m_files.emplace(std::move(bare), file);
    m_files.emplace(whole, file);
}

std::vector<std::string> FileNames::Find(std::string_view name) const {
    std::vector<std::string> found;
    const auto [first, last] = m_files.equal_range(Lower(name));
    for (auto file = first; file != last; ++file)
        found.push_back(file->second);
    // Equal keys come in the order they were added. Sorting makes the choice in Load independent
    // of that, and unique needs it.
    std::ranges::sort(found);
    found.erase(std::unique(found.begin(), found.end()), found.end());
    return found;
}

Object* AssetFiles::Load(std::string_view path, const ClassInfo& kind) {
    // One path can mean several objects: "door" as a Texture and as a Sprite.
    std::string key = FileNames::Lower(path) + ":" + kind.Name();
    auto known = m_found.find(key);
    if (known != m_found.end() && known->second) return known->second.Get();
    for (const std::string& file : Find(path)) {
        if (!KindOf(file).serves(kind)) continue;
        // Only hits are remembered, so a file that turns up later is still found. An error ends
        // the search.
        if (Object* asset = LoadFile(file, kind, nullptr)) {
            m_found[key] = asset;
            return asset;
        }
    }
    return nullptr;
}

Object* AssetFiles::LoadFile(const std::string& file, const ClassInfo& kind, std::string* bytes) {
    if (m_closed) return nullptr;
    Object* asset = m_loaded[file].Get();
    if (!asset) {
        // Making this file's object has asked for the same file again through its links. Without
        // this check the calls would never end.
        if (!m_loading.insert(file).second) throw InputOutputError(file + ": leads back to itself");
        struct Loading {
            // Runs on an error too; a name left behind would make the next try look like a loop.
            ~Loading() { files.erase(file); }
            std::set<std::string, std::less<>>& files;
            const std::string& file;
        } loading{m_loading, file};
        try {
            asset = KindOf(file).make(std::string(FileName(WithoutExtension(file))),
                                      bytes ? std::move(*bytes) : Read(file), Links(file));
        } catch (const std::exception& error) {
            const std::string fault = file + ": " + error.what();
            if (file.ends_with(".json")) ContentFault::Report(fault);
            // An error that comes up from a linked file gets this file's name in front as well,
            // which shows the way to the damage.
            throw InputOutputError(fault);
        }
        m_loaded[file] = asset;
    }
    if (&kind == &ClassOf<Sprite>()) {
        if (auto* texture = dynamic_cast<Texture*>(asset)) {
            // The sprite made from a PNG has a key of its own, so asking again gives the same
            // sprite, and the texture stays under the file's name.
            Ref<Object>& sprite = m_loaded[file + ":Sprite"];
            if (!sprite) sprite = WholeSprite(*texture);
            return sprite.Get();
        }
    }
    return Fit(asset, kind);
}

AssetRequest AssetFiles::LoadInBackground(std::string_view path, const ClassInfo& kind) {
    // Files are looked up before the thread starts, as only Read may be called on any thread.
    std::vector<std::string> files = Find(path);
    std::erase_if(files, [&](const std::string& file) { return !KindOf(file).serves(kind); });
    // What is loaded already needs no reading.
    std::vector<bool> known;
    for (const std::string& file : files)
        known.push_back(static_cast<bool>(m_loaded[file]));
    // Holding self keeps the file set alive until the work is finished.
    return AssetRequest::Run::Start(
        [self = shared_from_this(), files, known, &kind]() -> AssetRequest::Run::Finish {
            std::vector<std::string> contents;
            for (size_t i = 0; i < files.size(); ++i)
                contents.push_back(known[i] ? "" : self->Read(files[i]));
            return [self, files, known, contents, &kind]() mutable -> Object* {
                // An object known at the start may have been released since; LoadFile then reads
                // the file itself. After Close it gives null.
                for (size_t i = 0; i < files.size(); ++i)
                    if (Object* asset = self->LoadFile(files[i], kind, known[i] ? nullptr : &contents[i]))
                        return asset;
                return nullptr;
            };
        });
}

std::vector<Object*> AssetFiles::LoadAll(std::string_view folder, const ClassInfo& kind) {
    std::vector<Object*> all;
    for (const std::string& file : FindBelow(folder)) {
        if (!KindOf(file).serves(kind)) continue;
        try {
            if (Object* asset = LoadFile(file, kind, nullptr)) all.push_back(asset);
        } catch (const std::exception& error) {
            Log::Error(std::string("asset ") + error.what());
        }
    }
    return all;
}

std::optional<std::string> AssetFiles::TemplateText(std::string_view path) {
    for (const std::string& file : Find(path))
        if (KindOf(file).serves(ClassOf<SceneObject>())) return Read(file);
    return std::nullopt;
}

AssetLinks AssetFiles::Links(const std::string& file) {
    // Links look among these files first, then in the built-in ones. They hold a bare this, so
    // they mustn't be used once this object is gone.
    return {
        file,
        [this](std::string_view path, const ClassInfo& kind) {
            Object* own = Load(path, kind);
            return own ? own : Assets::Load(path, kind);
        },
        [this](std::string_view path) {
            std::optional<std::string> own = TemplateText(path);
            return own ? own : Assets::TemplateText(path);
        },
    };
}

std::vector<Object*> AssetFiles::Loaded() const {
    std::vector<Object*> all;
    for (const auto& [file, asset] : m_loaded)
        if (asset) all.push_back(asset.Get());
    return all;
}

void AssetFiles::Close() {
    m_closed = true;
    m_found.clear();
    // The map is emptied first, so code that runs while objects are destroyed can't disturb the
    // loop.
    for (auto& [file, asset] : std::exchange(m_loaded, {}))
        Scene::DestroyNow(asset.Get());
}

AssetRequest AssetRequest::Run::Start(std::function<Finish()> work) {
    auto run = std::make_shared<Run>();
    run->first_frame = Time::FrameCount();
    // The policy forces a real thread; deferred work would never report ready in IsDone. Such a
    // future waits for its work when destroyed, so dropping the last copy of a request can block.
    run->work = std::async(std::launch::async, std::move(work));
    return AssetRequest(run);
}

bool AssetRequest::IsDone() const {
    if (!m_run || m_run->done) return true;
    if (Time::FrameCount() == m_run->first_frame) return false;
    // With stepped time this test is skipped and get blocks instead, so the frame in which the
    // result comes doesn't depend on the thread's speed.
    if (!Time::IsStepped() && m_run->work.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return false;
    // Set first, since get works only once: a failure counts as done, with no result.
    m_run->done = true;
    try {
        // The first call fetches the finishing function, or rethrows what the thread threw; the
        // second runs it on the caller's thread.
        m_run->result = m_run->work.get()();
    } catch (const std::exception& error) {
        Log::Error(std::string("loading in the background: ") + error.what());
    }
    return true;
}

// Null before the end, after a failure and once the asset is released.
Object* AssetRequest::Get() const {
    return IsDone() && m_run ? m_run->result.Get() : nullptr;
}

void Describe(Class<AssetRequest>& c) {
    c.ReadOnly("isDone", &AssetRequest::IsDone).ReadOnly("asset", &AssetRequest::Get).ForScripts();
}

}  // namespace engine
