// The files of the players' preferences: JSON, encrypted with a key of the player.
#pragma once
#include <optional>
#include <set>
#include <string>

#include "engine/core/OrderedMap.h"
#include "engine/files/FileWriter.h"
#include "framework/data/SaveFiles.h"
#include "shared/prefs/PrefValue.h"

namespace game::prefs {

using UserData = OrderedMap<std::string, PrefValue>;

class PrefsFileStore : public Object {
public:
    void SetUserKey(const std::string& userId);  // It is cheap if the player stays the same.
    // Falls back to the last good copy, then to no values. A damaged file is kept under another name at the next write.
    UserData ReadUserData(const std::string& prefsFilePath);
    // Writes in the background.
    void WriteUserData(const std::string& prefsFilePath, const UserData& userData, FileWriter::OnWritten onWritten);
    // From the current key to that of another player, which is the current one from then on.
    [[nodiscard]] FileResult ReEncryptFile(const std::string& prefsFilePath, const std::string& newUserId);

    static std::string ToText(const UserData& userData);

private:
    const data::CryptoUtility* Key() const { return m_cryptoUtility ? &*m_cryptoUtility : nullptr; }

    std::string m_userId;
    std::optional<data::CryptoUtility> m_cryptoUtility;
    std::set<std::string> m_unreadable;  // They are put aside before they are replaced.
};

}  // namespace game::prefs
