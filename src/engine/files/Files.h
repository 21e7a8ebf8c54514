// The user's files: where they lie, and whole-file reading and writing.
//   auto saved = Files::WriteDurably(Files::UserFolder() + "/progress.json", text);
//   if (!saved) LogError(saved.message);                       // "cannot write /home/...: No space left on device"
//   if (auto file = Files::Read(path)) Load(file.text);
// A missing right or a full disk is a result, never an exception. Callable from any thread: a durable write takes some
// milliseconds, so large ones belong in InBackground. What ships with the game is read through Content.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Enum.h"

namespace game {

ENUM(FileProblem, None, Missing, NoRight, DiskFull, Other);

struct FileResult {
    FileProblem problem = FileProblem::None;
    std::string message{};  // says what failed, names the file and gives the system's reason

    explicit operator bool() const { return problem == FileProblem::None; }
};

struct FileText : FileResult {
    std::string text;
};

struct FileInfo {
    std::string name{};  // "": there is no such file
    bool isFolder = false;
    int64_t size = 0;      // bytes
    double changedAt = 0;  // seconds since 1970
};

struct FolderList : FileResult {
    std::vector<FileInfo> files;  // and folders, by name
};
enum class Readers { Everybody, OwnerOnly };

class Files {
public:
    static std::string UserFolder();                 // what the player would miss
    static std::string CacheFolder();                // what can be made or fetched again; the system may empty it
    static void SetRoot(const std::string& folder);  // holds both from now on; "": the standard places

    // The place of the last good copy of an important file. Its reader goes back to it when the file is damaged.
    static std::string GoodCopyOf(const std::string& path) { return path + ".good"; }

    static void KeepGoodCopy(const std::string& path);  // Call it after a durable write. A failure is only logged.

    // Whether a text from outside may name a file or folder: it holds nothing that leads elsewhere.
    static bool IsPlainName(std::string_view name);

    static FileText Read(const std::string& path);

    static bool Exists(const std::string& path) { return !Info(path).name.empty(); }

    static FileInfo Info(const std::string& path);
    static FolderList List(const std::string& folder);  // what lies directly in it

    // The file has its old or its new content, whole, after a crash or a failure at any moment.
    [[nodiscard]] static FileResult WriteDurably(const std::string& path, std::string_view bytes,
                                                 Readers readers = Readers::Everybody);
    // As durable, for content that was written bit by bit; replaces a file that is there.
    [[nodiscard]] static FileResult Rename(const std::string& from, const std::string& to);
    // For what may be lost: a crash can leave half of it.
    [[nodiscard]] static FileResult Write(const std::string& path, std::string_view bytes);
    [[nodiscard]] static FileResult MakeFolder(const std::string& path);  // with those above it, as all writes do
    static FileResult Delete(const std::string& path);  // a folder with all it holds; one that is gone is no failure
    static FileResult PutAside(
        const std::string& path);  // a broken file gets another name, so that a new one can be written
};

}  // namespace game
