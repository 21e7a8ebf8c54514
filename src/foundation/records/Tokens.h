// The event tokens that a level earned or may earn, as they are shown.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Ref.h"
#include "foundation/records/enums/LiveEventEnums.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::records {

struct TokenInfo {
    Ref<game::Sprite> Sprite;
    int Amount = 0, AnalyticsAmount = 0;
    bool HasMoveLeft = false;  // It comes from the moves that were left.
    bool HasScoreDoubler = false;
    int ScoreMultiplier = 0;  // The number that is shown.
    ui::LocalizationKey EventName;
    bool HideAmount = false;
    bool ShowDoublerBackgroundAndUseDoublerStyleBlip = false;
    bool UseDifficultyBasedMultiplierStyle = false;
    double Duration = 0;         // In seconds.
    int TotalAmount = -1;        // The event's total after the gain. A negative one is not shown.
    Ref<Entity> EventInfoPopup;  // A template.
    std::string ExtraTextOnTop;
    std::string RawEventName;  // The name of the event's type.
    std::string Prefix;
    bool AlwaysShowPrefix = false;  // Shows it even without a change.
    Ref<game::Sprite> DoublerIcon;
    std::string OverrideAmountText;
    std::map<ScoreSource, int> LeaguesScores;

    int ChangedAmount() const { return TotalAmount < 0 ? -1 : Amount; }

    int VisibleAmount() const { return TotalAmount < 0 ? Amount : TotalAmount; }

    bool Validate() const;  // Returns false if there is nothing to show.

    // Doublers come first, then the events listed, in their order, then the rest. Equal ones keep their order:
    //   std::stable_sort(tokens.begin(), tokens.end(), TokenInfo::TokenPriorityComparer(names));
    class TokenPriorityComparer {
    public:
        explicit TokenPriorityComparer(std::vector<std::string> priorityOrdering = {})
            : m_priorityOrdering(std::move(priorityOrdering)) {}

        bool operator()(const Ref<TokenInfo>& x, const Ref<TokenInfo>& y) const { return Rank(x) < Rank(y); }

    private:
        std::size_t Rank(const Ref<TokenInfo>& token) const;
        std::vector<std::string> m_priorityOrdering;
    };
};

}  // namespace game::records
