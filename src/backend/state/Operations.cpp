// Takes a batch of operations and answers with the player's whole state.
#include "backend/core/Feature.h"
#include "backend/profile/Profile.h"

namespace game::backend {
namespace {

// The game's ids have 32 bits, and it counts on from the last one.
constexpr int64_t LAST_OPERATION_ID = INT32_MAX - 1;
// All other players wait while a batch is applied. The game sends a quarter of this at most.
constexpr std::size_t MOST_OPERATIONS = 2000;

// A second device, or one that could not store its count, gives a new operation an id that was used before. A repeat
// keeps its timestamp, so the timestamps of the latest operations tell the two apart.
class OperationTimes {
public:
    explicit OperationTimes(const Player& me) : m_times(me.Read<std::vector<int64_t>>(FEATURE)) {
        if (m_times.empty() && me.newestOperationTime > 0) m_times.push_back(me.newestOperationTime);
    }

    // What is older than all of them may have been forgotten, so it counts as a repeat.
    bool IsNew(int64_t time) const {
        return !m_times.empty() && time > m_times.front() && !std::ranges::binary_search(m_times, time);
    }

    bool IsLate(int64_t time) const { return !m_times.empty() && time < m_times.back(); }

    void Add(Player& me, const Json& operations) {
        int64_t oldest = m_times.empty() ? 0 : m_times.front();  // Older ones would let forgotten repeats count.
        for (auto& operation : operations.Items())
            if (auto time = operation["timestamp"].AsInt(); time > oldest) m_times.push_back(time);
        std::ranges::sort(m_times);
        m_times.erase(std::ranges::unique(m_times).begin(), m_times.end());
        if (m_times.size() > MOST) m_times.erase(m_times.begin(), m_times.end() - MOST);
        me.Write(FEATURE, m_times);
    }

private:
    static constexpr const char* FEATURE = "operationTimes";
    static constexpr std::ptrdiff_t MOST = 300;

    std::vector<int64_t> m_times;  // In their order, without those of the present batch.
};

void Apply(Call& call, Json operation, const OperationTimes& times) {
    auto& me = call.Me();
    int64_t id = operation["id"].AsInt(), time = operation["timestamp"].AsInt();
    if (id < 1 || id > LAST_OPERATION_ID) throw Refusal(400, "An operation has no valid id.");
    if (id <= me.lastOperationId) {
        if (!times.IsNew(time)) return;
        // Another device has played on since then. What was earned counts, but no value may replace a newer one.
        if (times.IsLate(time)) operation.Set("isLate", true);
    }
    me.lastOperationId = std::max(me.lastOperationId, id);
    me.newestOperationTime = std::max(me.newestOperationTime, time);
    for (auto& handler : Registered<OperationHandler>::All())
        if (handler.type == operation["type"].AsText()) handler.run(call, operation);
}

// After a crash the database can be older than the save, which then gives back what is missing. The game may miss the
// answer, so it is told again until it acknowledges another operation.
bool HasLostOperations(Call& call) {
    constexpr const char* LOST = "lostOperation";
    auto& me = call.Me();
    int64_t acknowledged = call.Body()["acknowledgedOperationId"].AsInt();
    bool isToldAgain = me.features.contains(LOST) && me.features[LOST].AsInt() == acknowledged;
    bool hasLost = acknowledged > me.lastOperationId || isToldAgain;
    if (hasLost)
        me.features[LOST] = acknowledged;
    else
        me.features.erase(LOST);
    return hasLost;
}

Answer ApplyBatch(Call& call) {
    auto& operations = call.Body()["operations"];
    if (operations && operations.GetKind() != Json::Array) throw Refusal(400, "The operations are not a list.");
    if (operations.Size() > MOST_OPERATIONS) throw Refusal(413, "The batch has too many operations.");
    // The game makes up a name for a new player. Later changes go through the profile.
    auto nickname = call.Body()["nickname"].AsText();
    if (call.Me().nickname.empty() && IsFitName(call, nickname)) call.Me().nickname = nickname;
    bool hasLostOperations = HasLostOperations(call);
    OperationTimes times(call.Me());
    for (auto& operation : operations.Items()) Apply(call, operation, times);
    if (operations.Size() > 0) times.Add(call.Me(), operations);
    Json state = PlayerState(call);
    if (hasLostOperations) state.Set("hasLostOperations", true);
    return state;
}

void WriteBasics(Call& call, Json& state) {
    auto& me = call.Me();
    state.Set("lastOperationId", me.lastOperationId);
    state.Set("serverTime", call.now);
    state.Set("userData", WriteJson(me.userData));
    auto& profile = state.Set("profile", {});
    profile.Set("Id", me.id);
    profile.Set("tag", me.tag);
    profile.Set("nickname", me.nickname);
    profile.Set("avatar", me.avatar);
    profile.Set("experience", me.stock.Count("Progress", "PlayerXP"));
    profile.Set("unlockedAvatars", WriteJson(me.unlockedAvatars));
    profile.Set("PlayerMedals", MedalsOf(me).MakeObject());
    AddDistinctions(me, profile);
}

void SetUserValues(Call& call, const Json& operation) {
    if (operation["isLate"].AsBool()) return;
    for (auto& [key, value] : operation["data"].Members())
        if (value.GetKind() == Json::Null)
            call.Me().userData.erase(key);
        else
            call.Me().userData[key] = value.AsText();
}

void DeleteUserValues(Call& call, const Json& operation) {
    if (operation["isLate"].AsBool()) return;
    for (auto& key : operation["keys"].Items()) call.Me().userData.erase(std::string(key.AsText()));
}

// The player keeps the id and the count of operations, and starts again with everything else.
Answer DeleteState(Call& call) {
    auto& me = call.Me();
    me.stock = {};
    me.userData.clear();
    me.unlockedAvatars.clear();
    NewPlayerHooks::Run(call, me);
    return Json("");
}

}  // namespace

BACKEND_PATH(Post, "login", ApplyBatch);
BACKEND_PATH(Post, "operation/apply", ApplyBatch);
BACKEND_PATH(Post, "operation/wallet", ApplyBatch);
BACKEND_PATH(Delete, "player/state", DeleteState);
BACKEND_STATE(INVENTORY_ORDER, WriteBasics);
BACKEND_OPERATION("SetUserValue", SetUserValues);
BACKEND_OPERATION("DeleteUserValue", DeleteUserValues);

}  // namespace game::backend
