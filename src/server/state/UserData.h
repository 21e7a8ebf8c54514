// UserData holds small named texts that the game server keeps with the player. Each change is an operation. A copy in
// the preferences makes the values available before the first answer.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/enums/ServerEnums.h"
#include "shared/Forward.h"
#include "shared/bases/UserDataBase.h"
#include "shared/events/EventContracts.h"

namespace game::server {

class ClientOperationManager;
class UserDataDeleteOperation;
class UserDataSetOperation;

class UserData : public bases::UserDataBase,
                 public runtime::IInitializableWithInit,
                 public events::IEventUserPrefsRemote {
public:
    static constexpr const char* USERDATA_PREFS_KEY = "UserData";

    using UserDataBase::GetInt;
    using UserDataBase::GetLong;
    using UserDataBase::GetString;
    using UserDataBase::Set;

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void Reset() override;

    Actions<>& OnDataLoaded() override { return m_onDataLoaded; }

    void Set(const std::string& key, const std::string& value) override { SetString(key, value); }

    void Delete(const std::string& key) override;
    // Replaces all values by those of the server. A key without a value counts as absent.
    void SetData(const OrderedMap<std::string, std::optional<std::string>>& values);

    std::vector<std::string> KeysWithPrefix(const std::string& prefix) const;
    void SetString(const std::string& key, const std::optional<std::string>& value) override;

    void SetInt(const std::string& key, int value) override { SetLong(key, value); }

    void SetBool(const std::string& key, bool value) override { SetLong(key, value); }

    void SetLong(const std::string& key, int64_t value) override { Set(key, value); }

    std::string GetString(const std::string& key, const std::string& defaultValue) override;
    int GetInt(const std::string& key, int defaultValue) override;
    bool GetBool(const std::string& key, bool defaultValue) override;
    int64_t GetLong(const std::string& key, int64_t defaultValue) override;

    void DeleteKey(const std::string& key) override { Delete(key); }

    // Only the operations themselves call these.
    records::ClientOperationResult ApplyOperation(const UserDataSetOperation& operation);
    records::ClientOperationResult ApplyOperation(const UserDataDeleteOperation& operation);

private:
    std::optional<std::string> Find(const std::string& key) const;
    void Merge(const OrderedMap<std::string, std::optional<std::string>>& values);
    void Load();
    void Save();

    Actions<> m_onDataLoaded;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<ClientOperationManager> m_clientOperationManager;
};

}  // namespace game::server
