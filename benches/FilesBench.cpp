#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>

#include "Compare.h"
#include "engine/files/Files.h"

using namespace game;

namespace {

const std::string s_bytes(64 << 10, 's');

void Check(benchmark::State& s, bool done) {
    if (!done) s.SkipWithError("the file could not be written");
}

void SaveOurs(benchmark::State& s) {
    Files::SetRoot("/tmp/plimvale-bench");
    for (auto _ : s) Check(s, bool(Files::WriteDurably(Files::UserFolder() + "/ours", s_bytes)));
    Files::Delete("/tmp/plimvale-bench");
}

void SavePeer(benchmark::State& s) {
    const char *folder = "/tmp/plimvale-bench-peer", *fresh = "/tmp/plimvale-bench-peer/new",
               *name = "/tmp/plimvale-bench-peer/peer";
    mkdir(folder, 0777);
    for (auto _ : s) {
        int file = open(fresh, O_WRONLY | O_CREAT | O_TRUNC, 0666);
        bool done = write(file, s_bytes.data(), s_bytes.size()) == ssize_t(s_bytes.size()) && fsync(file) == 0;
        close(file);
        done = done && rename(fresh, name) == 0;
        int parent = open(folder, O_RDONLY);
        Check(s, done && fsync(parent) == 0);
        close(parent);
    }
    Files::Delete(folder);
}

const Compare s_save("a durable save of 64 KB", &SaveOurs, "write, flush, rename, flush the folder", &SavePeer);

}  // namespace
