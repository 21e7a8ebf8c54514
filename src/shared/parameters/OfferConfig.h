// The offers that the shop may make, as the remote configuration describes them.
#pragma once
#include "framework/runtime/Config.h"

namespace game::contracts {
class IOfferPopup;
}

namespace game::parameters {

ENUM(Trigger, GameStart, LevelComplete, LevelFailsInSession, OutOfLives, CoinBalanceUnder, FailAfterLevel,
     FailAfterLevelHard, FailAfterLevelHardExtreme, FailAfterLevelExtreme)

struct Offer {
    std::string OfferID, Title;
    Trigger TriggerType = Trigger::GameStart;
    int TriggerValue = 0;               // what the trigger needs; mostly 0 means any
    std::string IapID, ReferenceIapID;  // the product, and the one whose price shows what is saved
    int DiscountPercentage = 0;
    int DurationSeconds = 0, CooldownSeconds = 0;
    int CooldownSecondsIfExpired = 0;  // instead, when nobody bought it
    bool Shown = false, MetaPopupPending = false;
    std::string SkinName, AssetBundle;
    bool UseRecommendationId = false, HideFromMeta = false, HideFromOOM = false;
    int ExtraMovesAmount = 0;  // 0: what is usual, negative: none
    bool HideSaleText = false;
    std::string OfferGroup;        // one offer of a group is active at a time
    bool CanReplaceOffer = false;  // one of its group with a lower priority
    int Priority = 0;
    std::vector<std::string> Tags;
    Ref<contracts::IOfferPopup> CachedOfferPopup, CachedOfferBanner;  // kept by the offer manager, not stored

    void Describe(Fields& f);
    int GetExtraMovesBase(bool grantsMovesByDefault, int defaultBaseMoves) const;

    bool HasMorePriority(const Offer& other) const { return other.Priority < Priority; }
};

struct OfferConfigData : runtime::IConfigurable {
    std::string ID;
    std::vector<Ref<Offer>> Offers;
    std::optional<OrderedMap<std::string, Ref<Offer>>> OffersPool;  // by name; where there is one, Offers lists it
    int MaxActiveOffers = 0;
    void Describe(Fields& f);

    void SetID(const std::string& newID) override { ID = newID; }

    void UpdateOfferList();
};

class OfferConfig : public runtime::ConfigContainerBase<OfferConfigData> {
public:
    void OnEnabled() override { m_data.UpdateOfferList(); }

    runtime::IConfigurable& Configurable() override { return m_data; }

    void SetData(OfferConfigData data);
    const std::vector<Ref<Offer>>& Offers();
};

}  // namespace game::parameters
