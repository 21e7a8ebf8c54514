#include "shared/prefs/PrefsFileStore.h"

#include "engine/core/Game.h"
#include "framework/data/BuildSettings.h"

namespace game::prefs {

using data::FileUtils, data::SaveFile;

void PrefsFileStore::SetUserKey(const std::string& userId) {
    if (m_cryptoUtility && m_userId == userId) return;
    m_cryptoUtility.emplace(userId + data::BuildSettings::Current().saveFileKey);
    m_userId = userId;
}

// Damaged bytes could garble a terminal, so the log gets only the printable start of the text.
static std::string Printable(std::string text) {
    text.resize(std::min<std::size_t>(text.size(), 200));
    std::ranges::replace_if(text, [](char c) { return c < ' ' || c > '~'; }, '?');
    return text;
}

static std::optional<Json> Parse(const std::string& text) {
    try {
        auto json = Json::Parse(text);
        if (!json || json.GetKind() == Json::Object) return json;
    } catch (const JsonError&) {}
    LogError("Corrupt json file: \n" + Printable(text));
    return {};
}

static FileResult Write(const std::string& prefsFilePath, const std::string& text, const data::CryptoUtility* key) {
    auto written = FileUtils::WriteAllText(prefsFilePath, text, key);
    if (written) Files::KeepGoodCopy(prefsFilePath);
    return written;
}

UserData PrefsFileStore::ReadUserData(const std::string& prefsFilePath) {
    auto file = FileUtils::ReadSaveFile(prefsFilePath, Key());
    auto json = file.state == SaveFile::Read ? Parse(file.text) : std::nullopt;
    if (!json && file.state != SaveFile::Missing) m_unreadable.insert(prefsFilePath);
    if (auto copyPath = Files::GoodCopyOf(prefsFilePath); !json && Files::Exists(copyPath)) {
        if (auto copy = FileUtils::ReadSaveFile(copyPath, Key()); copy.state == SaveFile::Read) json = Parse(copy.text);
        if (json) LogWarning("The preferences were restored from " + copyPath + ".");
        // A missing file was just made anew and empty, and the next start would take that for the truth.
        if (json && file.state == SaveFile::Missing) (void)Write(prefsFilePath, json->Write(), Key());
    }
    if (!json) return {};
    UserData userData;
    for (auto& [key, value] : json->Members()) userData.Set(key, value);
    return userData;
}

void PrefsFileStore::WriteUserData(const std::string& prefsFilePath, const UserData& userData,
                                   FileWriter::OnWritten onWritten) {
    if (m_unreadable.count(prefsFilePath) && Files::Exists(prefsFilePath)) {
        if (auto aside = Files::PutAside(prefsFilePath); !aside) return onWritten(aside);
        LogWarning(prefsFilePath + " could not be read and now has another name");
    }
    m_unreadable.erase(prefsFilePath);
    FileWriter::Start([path = prefsFilePath, text = ToText(userData),
                       key = m_cryptoUtility] { return Write(path, text, key ? &*key : nullptr); },
                      std::move(onWritten));
}

FileResult PrefsFileStore::ReEncryptFile(const std::string& prefsFilePath, const std::string& newUserId) {
    auto text = FileUtils::ReadAllText(prefsFilePath, Key());
    SetUserKey(newUserId);
    if (text.value_or("").empty()) return {};
    return Write(prefsFilePath, *text, Key());
}

std::string PrefsFileStore::ToText(const UserData& userData) {
    Json json;
    json.MakeObject();
    for (auto& [key, value] : userData) json.Append(key, value.AsJson());
    return json.Write(true);
}

}  // namespace game::prefs
