/*
 * Stores text documents, optionally encrypted, and loads other files, archives and folders.
 * WriteAllText puts a marker before encrypted bytes and leaves the replacing of the file to
 * Files::WriteDurably. ReadSaveFile lists the folder, lets Repair settle the remains of an
 * interrupted write, and has Decode choose by the marker whether to decrypt. For other files,
 * ReadByteFile chooses between disk and web request, and LoadZipFile builds on it.
 */
#include "framework/data/SaveFiles.h"

#include <charconv>

#include "engine/core/Game.h"
#include "engine/files/Crypto.h"
#include "framework/data/BuildSettings.h"
#include "framework/data/WWWUtils.h"

namespace game::data {
namespace {

constexpr std::size_t KEY_BYTES = 16;
constexpr std::string_view ENCRYPTED = "EN";  // An encrypted file begins with these bytes, and no JSON does.

// Earlier versions wrote in steps: the new content beside the file, the old one moved out of its way, the new one in
// its place. Where such a write was cut off, these still lie there.
constexpr const char *FRESH = ".TEMP.", *PARKED = ".ALT.", *COMPANION_END = ".txt";

std::string FolderOf(const std::string& path) { return path.substr(0, path.rfind('/')); }

// Without a slash, npos + 1 wraps to 0 and the whole path is the name.
std::string NameOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }

// The path of the newest companion of one kind, or "". Their names hold the second in which the write began.
std::string FindCompanion(const std::string& filePath, const char* kind, const std::vector<FileInfo>& files) {
    std::string newest;
    int64_t largest = 0;
    const std::string start = NameOf(filePath) + kind;
    for (auto& file : files) {
        if (!file.name.starts_with(start) || !file.name.ends_with(COMPANION_END)) continue;
        auto parts = Split(file.name, '.');
        // In "a.json.TEMP.1700000000.txt" the number is the last part but one.
        auto number = parts[parts.size() - 2];
        int64_t seconds = 0;
        auto end = number.data() + number.size();
        // Only a part that is a number to its end is compared. A name without one, such as
        // "a.json.TEMP.txt", is taken as it comes, until a number above the largest so far
        // replaces it.
        if (std::from_chars(number.data(), end, seconds).ptr == end) {
            if (seconds <= largest) continue;
            largest = seconds;
        }
        newest = FolderOf(filePath) + "/" + file.name;
    }
    return newest;
}

// Ends what an interrupted write began, and gives the path to read from.
std::string Repair(const std::string& filePath, const std::vector<FileInfo>& files) {
    if (Files::Exists(filePath)) {  // That write has ended.
        for (auto& file : files)
            for (auto kind : {FRESH, PARKED})
                if (file.name.starts_with(NameOf(filePath) + kind)) Files::Delete(FolderOf(filePath) + "/" + file.name);
        return filePath;
    }
    auto fresh = FindCompanion(filePath, FRESH, files), parked = FindCompanion(filePath, PARKED, files);
    if (parked.empty()) return filePath;  // Without an old file, the new one may be an unfinished first write.
    // The old file was moved away only after the new content was complete, so if both companions
    // exist, the fresh one is whole and newer.
    auto whole = fresh.empty() ? parked : fresh;
    // If the renaming fails, the content can still be read from the companion, and both stay for
    // the next attempt.
    if (!Files::Rename(whole, filePath)) return whole;
    // This must follow the renaming. Were the parked file deleted first and the work cut off
    // there, the fresh one would be left alone and pass for an unfinished first write.
    if (!fresh.empty()) Files::Delete(parked);
    return filePath;
}

// Missing is told apart from other failures because ReadSaveFile creates a document only for that
// state. A file without the marker is read as plain text even if a key is given.
SaveFile Decode(FileText file, const CryptoUtility* cryptoUtility) {
    if (file.problem == FileProblem::Missing) return {SaveFile::Missing, "", file.message};
    if (!file) return {SaveFile::Broken, "", file.message};
    if (file.text.empty()) return {SaveFile::Broken, "", "it is empty"};
    if (!file.text.starts_with(ENCRYPTED)) return {.text = TextOf(file.text)};
    if (!cryptoUtility) return {SaveFile::Locked, "", "it is encrypted"};
    auto clear = cryptoUtility->Decrypt(file.text, ENCRYPTED.size());
    if (!clear) return {SaveFile::Broken, "", "it is damaged or has another password"};
    return {.text = TextOf(*clear)};
}

}  // namespace

CryptoUtility::CryptoUtility(std::string_view key) {
    constexpr int ROUNDS = 1000;
    // One derivation yields the AES key and the initialization vector, 16 bytes each. Another salt
    // or number of rounds gives other bytes, and files written before can no longer be decrypted.
    auto bytes = Crypto::KeyFromPassword(key, BuildSettings::Current().saveFileSalt, ROUNDS, 2 * KEY_BYTES);
    m_keyBytes = bytes.substr(0, KEY_BYTES);
    m_ivBytes = bytes.substr(KEY_BYTES);
}

std::string CryptoUtility::Encrypt(std::string_view clearTextBytes) const {
    return Crypto::EncryptAes(m_keyBytes, m_ivBytes, clearTextBytes);
}

// The offset must not exceed the length, or substr throws. Decode passes the length of the marker
// it has just found.
std::optional<std::string> CryptoUtility::Decrypt(std::string_view encryptedBytes, std::size_t offset) const {
    return Crypto::DecryptAes(m_keyBytes, m_ivBytes, encryptedBytes.substr(offset));
}

FileResult FileUtils::WriteAllText(const std::string& filePath, const std::string& text,
                                   const CryptoUtility* cryptoUtility) {
    // Decode takes an empty file for a broken one, so none may be written.
    if (text.empty()) {
        LogError("EMPTY CONTENT! THIS SHOULD NOT HAPPEN! REPORT TO DEVS!");
        return {FileProblem::Other, "there is nothing to write to " + filePath};
    }
    // Unencrypted text must not begin with the marker, or Decode would try to decrypt it.
    return Files::WriteDurably(filePath, cryptoUtility ? std::string(ENCRYPTED) + cryptoUtility->Encrypt(text) : text);
}

std::optional<std::string> FileUtils::ReadAllText(const std::string& filePath, const CryptoUtility* cryptoUtility) {
    auto file = ReadSaveFile(filePath, cryptoUtility);
    // Missing and Broken files both come back as "", as Decode leaves their text empty. Use
    // ReadSaveFile to tell them apart.
    return file.state == SaveFile::Locked ? std::nullopt : std::optional(std::move(file.text));
}

SaveFile FileUtils::ReadSaveFile(const std::string& filePath, const CryptoUtility* cryptoUtility) {
    auto beside = Files::List(FolderOf(filePath));
    // A missing folder merely means a missing file. After another failure the companions would go
    // unnoticed, the file could seem missing, and a new "{}" would take the place of content that
    // Repair can recover.
    if (!beside && beside.problem != FileProblem::Missing) return {SaveFile::Broken, "", beside.message};
    auto file = Decode(Files::Read(Repair(filePath, beside.files)), cryptoUtility);
    // The caller still gets Missing this time. Once "{}" is written, the next read finds a normal
    // document.
    if (file.state == SaveFile::Missing) EnsureFile(filePath);
    return file;
}

void FileUtils::EnsureFile(const std::string& filePath) {
    if (Files::Exists(filePath)) return;
    if (auto made = Files::WriteDurably(filePath, "{}"); !made) LogError("[Handled Exception]\n" + made.message);
}

// An empty fileNameContains matches each name, so all files directly in the folder are deleted.
// Subfolders stay.
void FileUtils::CleanUpTempFiles(const std::string& fromDirectory, const std::string& fileNameContains) {
    for (auto& file : Files::List(fromDirectory).files)
        if (!file.isFolder && file.name.find(fileNameContains) != std::string::npos)
            Files::Delete(fromDirectory + "/" + file.name);
}

// The two sources fail differently: a web request without a usable answer gives nothing, while a
// file that cannot be read throws. The path is taken by value, because the coroutine may outlive
// the caller's string.
Task<std::optional<std::string>> FileUtils::ReadByteFile(std::string filePath, CancelToken ct) {
    if (UseWebRequest(filePath)) {
        auto answer = co_await LoadFileWithWebRequest(filePath, ct);
        if (!answer) co_return std::nullopt;
        co_return std::move(answer->body);
    }
    auto file = Files::Read(filePath);
    if (!file) throw Error(file.message);
    co_return std::move(file.text);
}

Task<std::optional<HttpAnswer>> FileUtils::LoadFileWithWebRequest(std::string filePath, CancelToken ct) {
    auto answer = co_await WWWUtils::SendAsync(WWWUtils::Get(filePath), ct);
    if (answer.outcome == HttpOutcome::NoConnection || answer.outcome == HttpOutcome::HttpError) co_return std::nullopt;
    co_return std::move(answer);
}

// Null stands for a failed request as well as for bytes that are no archive. The error for an
// unreadable file on disk passes through.
Task<Ref<Zip>> FileUtils::LoadZipFile(std::string filePath, CancelToken ct) {
    auto bytes = co_await ReadByteFile(filePath, ct);
    if (!bytes) co_return nullptr;
    auto archive = New<Zip>(*std::move(bytes));
    if (*archive) co_return archive;
    LogError(filePath + " is no archive: " + archive->Problem());
    co_return nullptr;
}

std::optional<std::string> FileUtils::FindFileByNameRecursive(const std::string& rootFolder,
                                                              const std::string& fileName) {
    if (rootFolder.empty() || fileName.empty()) return {};
    auto files = Files::List(rootFolder).files;
    // The files of a folder come before its subfolders, so "a/x" is found before "a/b/x". Among
    // subfolders, the first one listed is searched to its full depth.
    for (auto& file : files)
        if (!file.isFolder && file.name == fileName) return rootFolder + "/" + fileName;
    for (auto& folder : files)
        if (folder.isFolder)
            if (auto found = FindFileByNameRecursive(rootFolder + "/" + folder.name, fileName)) return found;
    return {};
}

// Copies the files of a folder first, then calls itself for each subfolder. The first failure is
// logged and ends the copying, and what was copied until then remains.
bool FileSystem::CopyDirectory(const std::string& from, const std::string& to) {
    auto failed = [](const FileResult& result) {
        if (!result) LogError("Error saving:" + result.message);
        return !result;
    };
    auto list = Files::List(from);
    if (failed(Files::MakeFolder(to)) || failed(list)) return false;
    for (auto& file : list.files) {
        if (file.isFolder) continue;
        auto content = Files::Read(from + "/" + file.name);
        if (failed(content) || failed(Files::WriteDurably(to + "/" + file.name, content.text))) return false;
    }
    for (auto& folder : list.files)
        if (folder.isFolder && !CopyDirectory(from + "/" + folder.name, to + "/" + folder.name)) return false;
    return true;
}

}  // namespace game::data
