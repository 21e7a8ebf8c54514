// Text documents that survive a crash at any moment, encrypted if wished; and other files, from a path or an address.
//   CryptoUtility crypto(password);
//   if (auto saved = FileUtils::WriteAllText(path, text, &crypto); !saved) LogError(saved.message);
//   auto text = FileUtils::ReadAllText(path, &crypto);      // the old content or the new one, whole
#pragma once
#include "engine/core/Task.h"
#include "engine/files/Encoding.h"
#include "engine/files/Files.h"
#include "engine/files/Zip.h"
#include "engine/net/Http.h"
#include "framework/data/JsonHelper.h"

namespace game::data {

class CryptoUtility {
public:
    // The key is a password. This is slow on purpose, so keep the object.
    explicit CryptoUtility(std::string_view key);
    std::string Encrypt(std::string_view clearTextBytes) const;
    // Damaged bytes give nothing.
    std::optional<std::string> Decrypt(std::string_view encryptedBytes, std::size_t offset) const;

private:
    std::string m_keyBytes, m_ivBytes;
};

struct SaveFile {
    enum State : uint8_t {
        Read,
        Missing,  // There is an empty document now.
        Locked,   // It is encrypted, and no key was given.
        Broken    // It is empty, damaged or has another key. The file stays.
    };

    State state = Read;
    std::string text{};
    std::string problem{};  // This text is for the log.
};

class FileUtils {
public:
    // A failure leaves the old content.
    [[nodiscard]] static FileResult WriteAllText(const std::string& filePath, const std::string& text,
                                                 const CryptoUtility* cryptoUtility);
    // Empty when it cannot be read, nothing when it is locked.
    static std::optional<std::string> ReadAllText(const std::string& filePath, const CryptoUtility* cryptoUtility);
    static SaveFile ReadSaveFile(const std::string& filePath, const CryptoUtility* cryptoUtility);
    static void EnsureFile(const std::string& filePath);  // Without a file, it writes "{}".
    static void CleanUpTempFiles(const std::string& fromDirectory, const std::string& fileNameContains);

    // From the disk, or from the server when the path is an address. Nothing when that cannot be reached or refuses.
    static Task<std::optional<std::string>> ReadByteFile(std::string filePath, CancelToken ct = {});
    static Task<std::optional<HttpAnswer>> LoadFileWithWebRequest(std::string filePath, CancelToken ct = {});

    static bool UseWebRequest(std::string_view filePath) { return filePath.find("://") != filePath.npos; }

    static Task<Ref<Zip>> LoadZipFile(std::string filePath, CancelToken ct = {});  // Returns null if it is no zip file.

    template <class T> static T ReadFromZipFile(Zip& zipArchive, std::string_view fileName) {
        auto text = ConvertFromUtf8(zipArchive.Read(fileName).value_or(""));
        auto start = text.find('{');
        return start == text.npos ? T{} : JsonHelper::DeserializeNoThrow<T>(std::string_view(text).substr(start));
    }

    static std::string ConvertFromUtf8(std::string_view bytes) { return TextOf(bytes); }

    static std::optional<std::string> FindFileByNameRecursive(const std::string& rootFolder,
                                                              const std::string& fileName);
};

class FileSystem {
public:
    static bool CopyDirectory(const std::string& from, const std::string& to);  // Replaces what is there.
};

}  // namespace game::data
