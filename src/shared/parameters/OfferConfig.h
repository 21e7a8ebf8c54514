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
    int TriggerValue = 0;               // Its meaning depends on the trigger. Mostly 0 means any.
    std::string IapID, ReferenceIapID;  // The product, and the one whose price shows the saving.
    int DiscountPercentage = 0;
    int DurationSeconds = 0, CooldownSeconds = 0;
    int CooldownSecondsIfExpired = 0;  // It applies instead if nobody bought the offer.
    bool Shown = false, MetaPopupPending = false;
    std::string SkinName, AssetBundle;
    bool UseRecommendationId = false, HideFromMeta = false, HideFromOOM = false;
    int ExtraMovesAmount = 0;  // 0: what is usual, negative: none
    bool HideSaleText = false;
    std::string OfferGroup;        // Only one offer of a group is active at a time.
    bool CanReplaceOffer = false;  // It may replace one of its group with a lower priority.
    int Priority = 0;
    std::vector<std::string> Tags;
    // The offer manager keeps them. They are not stored.
    Ref<contracts::IOfferPopup> CachedOfferPopup, CachedOfferBanner;

    void Describe(Fields& f);
    int GetExtraMovesBase(bool grantsMovesByDefault, int defaultBaseMoves) const;

    bool HasMorePriority(const Offer& other) const { return other.Priority < Priority; }
};

struct OfferConfigData : runtime::IConfigurable {
    std::string ID;
    std::vector<Ref<Offer>> Offers;
    // The keys are names. If it exists, Offers lists it.
    std::optional<OrderedMap<std::string, Ref<Offer>>> OffersPool;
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
