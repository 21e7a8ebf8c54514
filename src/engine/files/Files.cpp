#include "engine/files/Files.h"

#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <mutex>

#include "engine/files/Disk.h"

namespace game {
namespace fs = std::filesystem;

namespace {

constexpr const char* FOLDER = "plimvale";

std::mutex s_mutex;
std::string s_root;

std::string Home() {
    if (const char* home = std::getenv("HOME"); home && *home) return home;
    const passwd* user = ::getpwuid(::getuid());
    return user && user->pw_dir ? user->pw_dir : "/tmp";
}

std::string Standard(const char* variable, const char* otherwise, const char* inRoot) {
    {
        std::lock_guard lock(s_mutex);
        if (!s_root.empty()) return s_root + "/" + inRoot;
    }
    const char* set = std::getenv(variable);  // A relative path is void.
    return (set && *set == '/' ? std::string(set) : Home() + "/" + otherwise) + "/" + FOLDER;
}

FileResult Failure(const char* verb, const std::string& path, int error) {
    auto problem = FileProblem::Other;
    if (error == ENOENT || error == ENOTDIR) problem = FileProblem::Missing;
    if (error == EACCES || error == EPERM || error == EROFS) problem = FileProblem::NoRight;
    if (error == ENOSPC || error == EDQUOT || error == EFBIG) problem = FileProblem::DiskFull;
    return {problem, std::string("cannot ") + verb + " " + path + ": " + std::strerror(error)};
}

std::string FolderOf(const std::string& path) {
    auto slash = path.rfind('/');
    return slash == path.npos ? "." : slash == 0 ? "/" : path.substr(0, slash);
}

class OpenFile {  // It closes itself, and errno stays that of the failed call.
public:
    explicit OpenFile(int file) : m_file(file) {}

    ~OpenFile() {
        int error = errno;
        if (m_file >= 0) Disk::Current().Close(m_file);
        errno = error;
    }

    OpenFile(const OpenFile&) = delete;

    explicit operator bool() const { return m_file >= 0; }

    bool Write(std::string_view bytes) { return SetLength(0) && WriteAt(0, bytes); }

    // The file keeps its place on the disk. If it were emptied first it would get a new one, and the next flush of any
    // file would have to wait for that. It starts with a zero until it is complete, so that no reader of JSON or of an
    // encrypted file takes a mixture of the old and the new content for a whole file.
    bool WriteInPlace(std::string_view bytes) {
        if (bytes.empty()) return SetLength(0);
        return WriteAt(0, {"", 1}) && SetLength(bytes.size()) && WriteAt(1, bytes.substr(1)) &&
               WriteAt(0, bytes.substr(0, 1));
    }

    bool Flush() { return Disk::Current().Flush(m_file) == 0; }

private:
    bool SetLength(std::size_t length) { return Disk::Current().SetLength(m_file, length) == 0; }

    bool WriteAt(std::size_t place, std::string_view bytes) {
        while (!bytes.empty()) {
            auto count = Disk::Current().Write(m_file, bytes.data(), bytes.size(), place);
            if (count < 0 && errno == EINTR) continue;
            if (count < 0) return false;
            place += static_cast<std::size_t>(count);
            bytes.remove_prefix(static_cast<std::size_t>(count));
        }
        return true;
    }

    int m_file;
};

int RightsFor(Readers readers) { return readers == Readers::OwnerOnly ? 0600 : 0666; }

bool Flush(const std::string& path) {
    OpenFile file(Disk::Current().Open(path));
    return file && file.Flush();
}

bool IsFolder(const std::string& path) {
    struct stat info{};
    return ::stat(path.c_str(), &info) == 0 && S_ISDIR(info.st_mode);
}

bool MakeFolders(const std::string& path) {
    if (IsFolder(path)) return true;
    auto above = FolderOf(path);
    if (above != path && !MakeFolders(above)) return false;
    if (Disk::Current().MakeFolder(path) < 0) return errno == EEXIST && IsFolder(path);  // Somebody was faster.
    return Flush(above);
}

FileInfo InfoOf(const std::string& path) {
    struct stat info{};
    if (::stat(path.c_str(), &info) != 0) return {};
    return {fs::path(path).filename().string(), S_ISDIR(info.st_mode), info.st_size,
            static_cast<double>(info.st_mtim.tv_sec) + static_cast<double>(info.st_mtim.tv_nsec) * 1e-9};
}

}  // namespace

std::string Files::UserFolder() { return Standard("XDG_DATA_HOME", ".local/share", "user"); }

std::string Files::CacheFolder() { return Standard("XDG_CACHE_HOME", ".cache", "cache"); }

void Files::SetRoot(const std::string& folder) {
    std::lock_guard lock(s_mutex);
    s_root = folder;
}

bool Files::IsPlainName(std::string_view name) {
    constexpr std::size_t LONGEST = 100;
    auto isPlain = [](char c) {
        return std::isalnum(static_cast<unsigned char>(c)) || c == '-' || c == '_' || c == '.';
    };
    return !name.empty() && name.size() <= LONGEST && name[0] != '.' && std::all_of(name.begin(), name.end(), isPlain);
}

FileText Files::Read(const std::string& path) {
    FileText result;
    std::FILE* file = std::fopen(path.c_str(), "rbe");
    if (!file) return {Failure("read", path, errno), {}};
    char part[65536];
    while (auto count = std::fread(part, 1, sizeof part, file)) result.text.append(part, count);
    if (std::ferror(file)) result = {Failure("read", path, errno), {}};
    std::fclose(file);
    return result;
}

FileInfo Files::Info(const std::string& path) { return InfoOf(path); }

FolderList Files::List(const std::string& folder) {
    FolderList list;
    std::error_code error;
    for (fs::directory_iterator it(folder, error), end; !error && it != end; it.increment(error))
        if (auto info = InfoOf(it->path().string()); !info.name.empty()) list.files.push_back(std::move(info));
    if (error) static_cast<FileResult&>(list) = Failure("list", folder, error.value());
    std::sort(list.files.begin(), list.files.end(), [](auto& a, auto& b) { return a.name < b.name; });
    return list;
}

FileResult Files::WriteDurably(const std::string& path, std::string_view bytes, Readers readers) {
    if (!MakeFolders(FolderOf(path))) return Failure("make the folder of", path, errno);
    auto beside = path + ".new";
    OpenFile file(Disk::Current().Create(beside, RightsFor(readers)));
    if (!file) return Failure("write", path, errno);
    if (!file.Write(bytes) || !file.Flush() || Disk::Current().Rename(beside, path) != 0) {
        auto failure = Failure("write", path, errno);
        Disk::Current().Remove(beside);
        return failure;
    }
    // The new name is on the disk only when its folder is.
    return Flush(FolderOf(path)) ? FileResult() : Failure("write", path, errno);
}

FileResult Files::Rename(const std::string& from, const std::string& to) {
    bool done =
        MakeFolders(FolderOf(to)) && Flush(from) && Disk::Current().Rename(from, to) == 0 && Flush(FolderOf(to));
    return done ? FileResult() : Failure("rename", from + " to " + to, errno);
}

FileResult Files::Write(const std::string& path, std::string_view bytes) {
    if (!MakeFolders(FolderOf(path))) return Failure("make the folder of", path, errno);
    OpenFile file(Disk::Current().Create(path, 0666));
    return file && file.Write(bytes) ? FileResult() : Failure("write", path, errno);
}

FileResult Files::MakeFolder(const std::string& path) {
    return MakeFolders(path) ? FileResult() : Failure("make the folder", path, errno);
}

FileResult Files::Delete(const std::string& path) {
    std::error_code error;
    fs::remove_all(path, error);
    return error ? Failure("delete", path, error.value()) : FileResult();
}

FileResult Files::PutAside(const std::string& path) {
    for (int i = 1;; ++i)
        if (auto aside = path + ".broken-" + std::to_string(i); !Exists(aside)) return Rename(path, aside);
}

void Files::KeepGoodCopy(const std::string& path, Readers readers) {
    auto file = Read(path);
    if (!file) return LogWarning(file.message);
    // The copy need not be durable: if a crash or a power failure spoils it, the file itself is whole.
    OpenFile copy(Disk::Current().Create(GoodCopyOf(path), RightsFor(readers)));
    if (!copy || !copy.WriteInPlace(file.text)) LogWarning(Failure("write", GoodCopyOf(path), errno).message);
}

}  // namespace game
