#include "engine/app/WarmUp.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <thread>

#include "engine/core/Fields.h"
#include "engine/render/PageFiles.h"
#include "engine/scene/Content.h"

namespace game {
namespace {

// Pictures take over 100 MB at the start, and faulting them in by small pages took longer than all other work.
// The room is only address space until it is used. Without huge pages the advice is ignored.
void UseHugePages() {
    constexpr int MEGABYTE = 1 << 20, ROOM = 512 * MEGABYTE;
    mallopt(M_ARENA_MAX, 1);
    mallopt(M_MMAP_THRESHOLD, 32 * MEGABYTE);
    mallopt(M_TRIM_THRESHOLD, 2 * ROOM);
    mallopt(M_TOP_PAD, ROOM);
    auto* start = static_cast<char*>(sbrk(0));
    void* volatile growth = malloc(16 * MEGABYTE);
    free(growth);
    madvise(start, static_cast<std::size_t>(static_cast<char*>(sbrk(0)) - start), MADV_HUGEPAGE);
    mallopt(M_TOP_PAD, 2 * MEGABYTE);
    // The game needs this much once each tab was opened. If a new texture had to wait for its memory, the frame would
    // be late. Before Linux 5.14, this does nothing. A small machine keeps it for other programs.
    if (sysconf(_SC_PHYS_PAGES) / (MEGABYTE / sysconf(_SC_PAGESIZE)) < 3500) return;
    std::thread([start] { madvise(start, 320 * MEGABYTE, MADV_POPULATE_WRITE); }).detach();
}

}  // namespace

void WarmUp() {
    UseHugePages();
    Guarded("settings/FirstPictures.json", [] {
        for (auto& name : FromJson<std::vector<std::string>>(Content::Read("settings/FirstPictures.json").value()))
            for (auto& file : PageFiles::Of(name)) PageFiles::ReadAhead(file);
    });
}

}  // namespace game
