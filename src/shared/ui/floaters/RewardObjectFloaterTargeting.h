// RewardObjectFloaterTargeting sends the floater on its object to the target that is registered for its item.
//   if (targeting->Init(*item)) targeting->Run([this] { Landed(); });
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/RewardDisplay.h"
#include "shared/Forward.h"
#include "shared/contracts/IRewardScreens.h"

namespace game::ui {

// An icon with an amount, a floater and its targeting. It shows any item, and an avatar in its frame.
inline constexpr const char* REWARD_FLIER_TEMPLATE = "ui/rewards/RewardFlier";

class RewardObjectFloaterTargeting : public Component, public contracts::IRewardObjectFloaterTargeting {
public:
    static constexpr bool UseRealtimeClock = false, DestroyOnReachingTarget = true;

    void Describe(Fields& f) override;
    void OnDestroyed() override;

    Ref<Entity> SceneObject() const override { return Owner(); }

    // Destroys the object if it cannot be targeted. The callback is then not called.
    static void InitAndRun(const Ref<Entity>& object, const records::IRewardItem& rewardItem,
                           const Ref<Entity>& parentTo, Action<> callback = {});

    // These return false, and send TargetReached, if the object is not below a canvas.
    bool Init(records::ItemType itemType, const std::string& itemID, int count) override;
    bool Init(const records::IRewardItem& item);
    bool Init(const records::RewardForm& form);
    bool Init(const RewardObjectFloaterTargeting& other);
    void InitToRun(records::ItemType itemType, const std::string& itemID, int count, Action<> onCompletion = {});
    void SetInitialState(bool active, const Ref<Entity>& parent, const Ref<Sprite>& sprite, int count) override;

    // Without a target, the callback is called at once and the icon is removed.
    void Run(Action<> callback = {});
    Task<> RunDelayed(float delay, Action<> callback = {});  // The delay is in scaled seconds.

    records::ItemType ItemType() const { return m_itemType; }

    const std::string& ItemId() const { return m_itemId; }

    int Count() const { return m_count; }

    void SetCount(int count) { m_count = count; }

    bool HighlightsTarget = true;
    bool FliesToScreenBottomWithoutTarget = false;

private:
    using Definition = records::RewardObjectTargetDefinition;
    Ref<Definition> GetFlightDefinition();  // It also sets the target point.
    bool TryFlyToScreenBottom(const Action<>& callback);
    void Fly(Action<> onArrival);
    void EndFlight();

    records::ItemType m_itemType = records::ItemType::Currency;
    std::string m_itemId;
    int m_count = 0;
    Vec2 m_targetPoint;
    Ref<RewardObjectFloater> m_floater;
    Ref<Definition> m_countedAt;  // The definition whose FliersActive includes this flight.
    Inject<RewardObjectTargets> m_targets;
    Inject<contracts::IEventPopupService> m_eventPopupService;
};

}  // namespace game::ui
