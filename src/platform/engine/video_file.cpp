/*
 * Reads the measures of an MP4 film without touching its pictures. ReadDescription seeks through
 * the top boxes of the file and loads only "moov"; ForEachBox and Inside then walk that text in
 * memory, as views that must not outlive it. ReadTrack fills the clip from the first track that
 * proves to be a video.
 */
#include "platform/engine/video_file.h"

#include <fstream>
#include <initializer_list>

namespace engine {
namespace {

// The file is made of boxes: size, four letters and a content, which may be boxes again.
constexpr size_t kHead = 8;
// 64 MiB. A longer description is refused before memory is set aside for it.
constexpr uint64_t kMostDescription = 64 << 20;

// Reads the highest byte first: 00 00 01 02 gives 258. Bytes past the end count as zero, so a
// short box can't lead outside its text.
uint64_t Number(std::string_view bytes, size_t at, size_t size = 4) {
    uint64_t number = 0;
    for (size_t i = at; i < at + size; ++i)
        number = number << 8 | (i < bytes.size() ? static_cast<uint8_t>(bytes[i]) : 0);
    return number;
}

template <class Visit>
void ForEachBox(std::string_view boxes, std::string_view kind, const Visit& visit) {
    while (boxes.size() >= kHead) {
        const uint64_t size = Number(boxes, 0);
        // A size below the head, above all 0, would never move the walk forward, and one beyond
        // the rest would reach outside.
        if (size < kHead || size > boxes.size()) return;
        if (boxes.substr(4, 4) == kind) visit(boxes.substr(kHead, size - kHead));
        boxes.remove_prefix(size);
    }
}

// Goes one level deeper with each name, into the first box of that kind that has content. Once a
// name is missing, the rest of the path finds nothing and the result is empty.
std::string_view Inside(std::string_view boxes, std::initializer_list<std::string_view> path) {
    for (const std::string_view kind : path) {
        std::string_view found;
        ForEachBox(boxes, kind, [&](std::string_view content) {
            if (found.empty()) found = content;
        });
        boxes = found;
    }
    return boxes;
}

// The box that describes the whole film. It may lie behind all the pictures.
std::string ReadDescription(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    char head[16];
    while (file.read(head, kHead)) {
        const std::string_view kind(head + 4, 4);
        uint64_t size = Number({head, kHead}, 0);
        size_t read = kHead;
        // Size 1 says that the real size follows in eight more bytes, which then belong to the
        // head.
        if (size == 1 && file.read(head + kHead, 8)) {
            size = Number({head, sizeof head}, kHead, 8);
            read = sizeof head;
        }
        // A size smaller than what was read would seek backwards; the upper limit keeps the offset
        // within a signed 64-bit number.
        if (size < read || size - read > uint64_t{1} << 62) break;
        if (kind != "moov") {
            file.seekg(static_cast<std::streamoff>(size - read), std::ios::cur);
            continue;
        }
        if (size > kMostDescription) break;
        std::string description(size - read, '\0');
        if (file.read(description.data(), static_cast<std::streamsize>(description.size())))
            return description;
    }
    return {};
}

bool ReadTrack(std::string_view track, VideoClip& clip) {
    const std::string_view handler = Inside(track, {"mdia", "hdlr"});
    if (handler.size() < 12 || handler.substr(8, 4) != "vide") return false;
    const std::string_view place = Inside(track, {"tkhd"});
    const std::string_view times = Inside(track, {"mdia", "minf", "stbl", "stts"});
    const std::string_view media = Inside(track, {"mdia", "mdhd"});
    if (place.size() < 8 || times.size() < 8 || media.size() < 24) return false;
    // Version 1 stores its two dates in eight bytes each instead of four, which moves the tick
    // rate from byte 12 to 20.
    const bool is_long = media[0] == 1;
    const uint64_t ticks_per_second = Number(media, is_long ? 20 : 12);
    uint64_t pictures = 0, ticks = 0;
    // Each entry is a count of pictures and the ticks that each lasts. One entry of 250 pictures
    // with 512 ticks gives 128000 ticks; at 12800 ticks per second that is 25 pictures per second.
    for (size_t at = 8; at + 8 <= times.size(); at += 8) {
        pictures += Number(times, at);
        ticks += Number(times, at) * Number(times, at + 4);
    }
    if (ticks == 0 || ticks_per_second == 0) return false;
    // The sides are in parts of a pixel.
    clip.width = static_cast<int>(Number(place, place.size() - 8, 2));
    clip.height = static_cast<int>(Number(place, place.size() - 4, 2));
    clip.frameCount = static_cast<int64_t>(pictures);
    clip.frameRate =
        static_cast<double>(pictures) * static_cast<double>(ticks_per_second) / static_cast<double>(ticks);
    return true;
}

}  // namespace

bool ReadVideoFile(const std::string& path, VideoClip& clip) {
    const std::string description = ReadDescription(path);
    bool is_found = false;
    ForEachBox(description, "trak",
               [&](std::string_view track) { is_found = is_found || ReadTrack(track, clip); });
    return is_found;
}

}  // namespace engine
