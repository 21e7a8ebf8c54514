// UserDataBase: texts and numbers that the game server keeps with the player, so that all devices have them.
#pragma once
#include <map>

#include "framework/runtime/Initializable.h"
#include "shared/contracts/IPlayerProfile.h"

namespace game::bases {

class UserDataBase : public Object, public virtual runtime::IInitializable, public contracts::IUserData {
public:
    struct UserDataUpdated {};  // This signal says that the server has sent all of them anew.

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override { m_isInit = false; }

    void SetData(std::map<std::string, std::string> data);
    std::string GetString(const std::string& key) override;

    bool HasKey(const std::string& key) const { return m_data.contains(key); }

    int64_t GetLong(const std::string& key);  // 0 when there is no number

    int GetInt(const std::string& key) { return static_cast<int>(GetLong(key)); }  // Returns its low 32 bits.

    using contracts::IUserData::Set;

    void Set(const std::string& key, int64_t value) { Set(key, std::to_string(value)); }

protected:
    std::map<std::string, std::string> m_data;
    bool m_isInit = false;
};

}  // namespace game::bases
