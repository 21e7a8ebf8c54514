// The figures that climb the heist's map, one for each life, and the flag of a checkpoint.
#pragma once
#include "shared/Forward.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::events::heist {

class NimbraHeistCharacterAnimation : public ui::SkeletalGraphicAnimator {
public:
    struct Clips {
        std::string idle;                // It is looped, and one of the others may come between.
        std::vector<std::string> idles;  // All last as long as their drawings.
        std::string intro, victory, arrival, fail, moveStart, move, moveEnd;
    };

    virtual void Setup(int currentScore);
    virtual void PlayIntro();
    void PlayVictory(float backToIdle);  // In seconds.
    void PlayMoveStart();
    void PlayMoveEnd(bool finalNode);
    void PlayGainLife();
    virtual void PlayLose();

protected:
    virtual const Clips& GetClips() const;
    virtual void Idle();
    CancelToken CancelOtherAnimations();
    void SetSpeed(float speed);

private:
    Task<> WakeUpAsync(CancelToken ct);
    Task<> IntroAsync(CancelToken ct);
    Task<> VictoryAsync(float backToIdle, CancelToken ct);
    Task<> MoveEndAsync(bool finalNode, CancelToken ct);
    Task<> HideAsync(CancelToken ct);

    CancelSource m_cts;  // Of the present sequence.
};

// The diver begins with a jump into the water, but only once after each invitation.
class TreasureDiveCharacterAnimation : public NimbraHeistCharacterAnimation {
public:
    static constexpr const char* DivingAnimSeenKey = "DivingAnimSeen";

    void Setup(int currentScore) override;
    void PlayIntro() override;
    void PlayLose() override;

protected:
    const Clips& GetClips() const override;

private:
    int m_score = 0;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

class NimbraHeistCheckpointAnimation : public ui::SkeletalGraphicAnimator {
public:
    void Idle();    // The flag is down.
    void Appear();  // It rises.
};

}  // namespace game::events::heist
