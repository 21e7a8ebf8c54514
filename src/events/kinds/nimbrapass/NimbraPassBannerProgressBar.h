// The bar of the Nimbra pass's banner: the tokens that the next gift needs, and how many of them are collected.
//   m_progressBar->Setup({10, 40, 80}, /*score=*/25, {this, &Banner::OnArrived});
//   m_progressBar->AnimateTo(45, /*isFinal=*/true, /*isCovered=*/false);
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"

namespace game::events::nimbrapass {

class NimbraPassBannerProgressBar : public Component {
public:
    struct Segment {  // The tier to which a score belongs, and the part of its tokens that is collected.
        int tier = 0, collected = 0, needed = 0;
        float fill = 0;

        bool operator==(const Segment&) const = default;
    };

    // A price belongs to the next tier. All scores from the last price on fill the last tier.
    static Segment GetSegment(const std::vector<int>& prices, float score);

    void Describe(Fields& f) override;

    void OnDisabled() override { Arrive(); }

    void Setup(std::vector<int> prices, int score, Action<> onArrived);
    // Runs through the tiers. The score may rise again meanwhile, until it is final. A covered bar comes out for it.
    void AnimateTo(int score, bool isFinal, bool isCovered);
    void CompleteAnimation();

    bool IsAnimating() const { return m_isAnimating; }

private:
    int Within(int score) const { return m_prices.empty() ? 0 : std::min(score, m_prices.back()); }

    Routine Animate();
    bool Arrive();
    void Show();

    Ref<Image> m_progressFill;
    Ref<RichText> m_progressText, m_tierIndicator;

    std::vector<int> m_prices;
    float m_score = 0;
    int m_target = 0;
    bool m_isAnimating = false, m_isFinal = true, m_isCovered = false;
    Action<> m_onArrived;
    RoutineHandle m_animation;
};

}  // namespace game::events::nimbrapass
