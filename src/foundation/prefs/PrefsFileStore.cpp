/*
 * Keeps user data in encrypted JSON files, each holding one object of keys and values. SetUserKey
 * prepares the encryption for a user, and ReEncryptFile carries a file over from one user's key to
 * the next. When ReadUserData finds a file that it cannot understand, it returns empty data and
 * notes the path in m_unreadable. WriteUserData looks there first and renames such a file before
 * it writes, so the old content is not overwritten.
 */
#include "foundation/prefs/PrefsFileStore.h"

#include "engine/core/Game.h"
#include "framework/data/BuildSettings.h"

namespace game::prefs {

using data::FileUtils, data::SaveFile;

void PrefsFileStore::SetUserKey(const std::string& userId) {
    // Without the test of m_cryptoUtility, a first call whose id already equals m_userId would
    // leave the store without a key.
    if (m_cryptoUtility && m_userId == userId) return;
    m_cryptoUtility.emplace(userId + data::BuildSettings::Current().saveFileKey);
    m_userId = userId;
}

static std::optional<Json> Parse(const std::string& text) {
    try {
        auto json = Json::Parse(text);
        // Valid JSON of another kind than an object is treated as corrupt unless it tests false,
        // since ReadUserData goes through the members.
        if (!json || json.GetKind() == Json::Object) return json;
    } catch (const JsonError&) {}
    LogError("Corrupt json file: \n" + text);
    return {};
}

UserData PrefsFileStore::ReadUserData(const std::string& prefsFilePath) {
    auto file = FileUtils::ReadSaveFile(prefsFilePath, Key());
    // A missing file is an ordinary case: it gives empty data and leaves no mark in m_unreadable.
    if (file.state == SaveFile::Missing) return {};
    auto json = file.state == SaveFile::Read ? Parse(file.text) : std::nullopt;
    if (!json) {
        m_unreadable.insert(prefsFilePath);
        return {};
    }
    UserData userData;
    for (auto& [key, value] : json->Members()) userData.Set(key, value);
    return userData;
}

FileResult PrefsFileStore::WriteUserData(const std::string& prefsFilePath, const UserData& userData) {
    // The file may have been removed since it was read, and then there is nothing to put aside.
    if (m_unreadable.count(prefsFilePath) && Files::Exists(prefsFilePath)) {
        // If the rename fails, nothing is written and the mark stays, so the next write tries the
        // rename again.
        if (auto aside = Files::PutAside(prefsFilePath); !aside) return aside;
        LogWarning(prefsFilePath + " could not be read and now has another name");
    }
    m_unreadable.erase(prefsFilePath);
    return FileUtils::WriteAllText(prefsFilePath, ToText(userData), Key());
}

FileResult PrefsFileStore::ReEncryptFile(const std::string& prefsFilePath, const std::string& newUserId) {
    // The read has to come before SetUserKey, because the file is still encrypted with the old
    // user's key.
    auto text = FileUtils::ReadAllText(prefsFilePath, Key());
    SetUserKey(newUserId);
    // The new user's key stays in place even when there is no text to write again.
    if (text.value_or("").empty()) return {};
    return FileUtils::WriteAllText(prefsFilePath, *text, Key());
}

std::string PrefsFileStore::ToText(const UserData& userData) {
    Json json;
    // The result is an object even if userData has no entries.
    json.MakeObject();
    for (auto& [key, value] : userData) json.Append(key, value.AsJson());
    return json.Write(true);
}

}  // namespace game::prefs
