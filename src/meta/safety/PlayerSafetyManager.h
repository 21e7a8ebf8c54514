// PlayerSafetyManager reports other players, each at most once a day, and shows the popup of a ban.
#pragma once
#include "framework/runtime/Initializable.h"
#include "server/state/IPlayerStateReader.h"
#include "shared/Forward.h"
#include "shared/contracts/IPlayerSafety.h"

namespace game::server {
class ServerRequestHandler;
}

namespace game::safety {

ENUM(ReportType, Unknown, Message, Nick)
ENUM(SanctionType, BAN, UNBAN, MUTE, UNMUTE, FREEZE, UNFREEZE, WARN, SUSPEND)

struct ReportPlayerRequest {
    ENUM_MEMBER(Reason, Cheating, Harassment, Profanity, Other)

    ReportType type = ReportType::Nick;
    std::vector<Reason> reasons;
    std::string comments, playerTag, seenNick, teamId;

    void Describe(Fields& f);
};

struct ReportResponse {
    ENUM_MEMBER(Status, Failed, Success)

    Status status = Status::Failed;

    void Describe(Fields& f) { f("status", status); }
};

struct PlayerSafetySanction {
    SanctionType sanctionType = SanctionType::BAN;
    int64_t startTime = 0, endTime = 0;  // Milliseconds since 1970. An end of 0 or less means never.
    std::string reason, comment;

    void Describe(Fields& f);
};

class PlayerSafetyManager : public Object,
                            public runtime::IInitializableWithInit,
                            public contracts::IPlayerSafety,
                            public server::IPlayerStateReader {
public:
    static constexpr const char* ReportedNicksKey = "PlayerSafetyReportedNicks";
    static inline bool CheatIgnoreReportTimeout = false;

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override { m_isInit = false; }

    bool IsReportAllowed(const std::string& tag);
    // The callback learns whether the server took the report. Only then does it count for today.
    void ReportPlayer(const std::string& nickName, const std::string& playerTag,
                      const std::vector<ReportPlayerRequest::Reason>& reasons, const std::string& comments,
                      const std::string& teamId, Action<bool> callback);

    void SetPlayerStateData(const server::PlayerStateResponse& response);
    void CheckOsprinBan() override;

    Step PlayerStateStep() const override { return Step::Safety; }

    void ReadPlayerState(const server::PlayerStateResponse& state) override { SetPlayerStateData(state); }

private:
    void SetReported(const std::string& tag);

    bool m_isInit = false;
    Inject<server::ServerRequestHandler> m_serverRequestHandler;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

}  // namespace game::safety
