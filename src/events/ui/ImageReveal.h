// ImageReveal turns a hidden or grey picture into its revealed form. Its plain template is ui/events/TierPicture.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"

namespace game::events {

class IImageReveal {
public:
    virtual ~IImageReveal() = default;
    virtual bool IsInitialActive() const = 0;
    virtual bool IsRevealedActive() const = 0;
    virtual void Reveal() = 0;  // It switches at once, as ResetInitial does.
    virtual void ResetInitial() = 0;
    virtual Routine RevealSequence(std::string audioEvent) = 0;  // It lasts as long as the clip, if there is one.
};

class ImageReveal : public Component, public IImageReveal {
public:
    void Describe(Fields& f) override;  // It includes the operation DebugRevealSequence.
    void OnAwake() override;

    virtual void SetInitialImage(const Ref<Sprite>& sprite);
    virtual void SetRevealedImage(const Ref<Sprite>& sprite);
    Routine RevealSequence(std::string audioEvent) override;
    void Reveal() override;
    void ResetInitial() override;

    bool IsInitialActive() const override { return m_initialObj && m_initialObj->IsActiveSelf(); }

    bool IsRevealedActive() const override { return m_revealedObj && m_revealedObj->IsActiveSelf(); }

    virtual void PlaySound(const std::string& audioEvent, float delay);
    void RevealWithDelay();
    void DebugRevealSequence();

    Vec2 InitialPosition() const { return m_initialObj->LocalPosition(); }

    const Ref<Entity>& InitialObjRef() const { return m_initialObj; }

    const Ref<Entity>& RevealedObjRef() const { return m_revealedObj; }

    const std::vector<Ref<Entity>>& RevealList() const { return m_revealList; }

    const Ref<Image>& RevealImage() const { return m_revealedImage; }

protected:
    bool m_resetOnAwake = true, m_useRevealMusicSystem = false;
    Ref<Entity> m_initialObj, m_revealedObj, m_particle;
    Ref<Image> m_initialImage, m_revealedImage;
    std::vector<Ref<Entity>> m_initialList, m_revealList, m_hideList;
    std::vector<float> m_revealListDelay, m_hideListDelay;  // Seconds. An object without an entry switches at once.
    float m_particleDelay = 0, m_hapticsDuration = 0, m_hapticsDelay = 0;
    Ref<ClipPlayer> m_anim;
    std::string m_revealAudioName;  // If it is set, it replaces the caller's audio event.

private:
    static Routine SwitchAfter(Ref<Entity> object, bool active, float seconds);
    Routine RevealHapticsRoutine();
};

}  // namespace game::events
