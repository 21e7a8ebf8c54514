// Files locates the user's folders, and reads and writes whole files.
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
    std::string message{};  // Says what failed, names the file and gives the system's reason.

    explicit operator bool() const { return problem == FileProblem::None; }
};

struct FileText : FileResult {
    std::string text;
};

struct FileInfo {
    std::string name{};  // Empty if there is no such file.
    bool isFolder = false;
    int64_t size = 0;      // In bytes.
    double changedAt = 0;  // Seconds since 1970.
};

struct FolderList : FileResult {
    std::vector<FileInfo> files;  // Includes folders, and is sorted by name.
};
enum class Readers { Everybody, OwnerOnly };

class Files {
public:
    static std::string UserFolder();   // Holds data that must not be lost.
    static std::string CacheFolder();  // Holds data that can be fetched again. The system may empty it.
    // Puts both folders inside this one. "" restores the standard places.
    static void SetRoot(const std::string& folder);

    // The place of the last good copy of an important file. Its reader goes back to it when the file is damaged.
    static std::string GoodCopyOf(const std::string& path) { return path + ".good"; }

    // Call it after a durable write. A failure is only logged.
    static void KeepGoodCopy(const std::string& path, Readers readers = Readers::Everybody);

    // Returns whether a text from outside is safe as a file or folder name, that is, cannot lead to another folder.
    static bool IsPlainName(std::string_view name);

    static FileText Read(const std::string& path);

    static bool Exists(const std::string& path) { return !Info(path).name.empty(); }

    static FileInfo Info(const std::string& path);
    static FolderList List(const std::string& folder);  // Does not look into subfolders.

    // The file has its old or its new content, whole, after a crash or a failure at any moment.
    [[nodiscard]] static FileResult WriteDurably(const std::string& path, std::string_view bytes,
                                                 Readers readers = Readers::Everybody);
    // Durably renames a file that was written piece by piece. It replaces an existing file.
    [[nodiscard]] static FileResult Rename(const std::string& from, const std::string& to);
    // Use it for data that may be lost: a crash can leave half of the file.
    [[nodiscard]] static FileResult Write(const std::string& path, std::string_view bytes);
    // Makes missing parent folders too, as all writes do.
    [[nodiscard]] static FileResult MakeFolder(const std::string& path);
    // Deletes a folder with its contents. A missing path is no failure.
    static FileResult Delete(const std::string& path);
    static FileResult PutAside(const std::string& path);  // Renames a broken file, so that a new one can be written.
};

}  // namespace game
