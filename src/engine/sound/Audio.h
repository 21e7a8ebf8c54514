// Audio: the game's door to sound. The game says what happened, designers say how it sounds (SoundEvent.h).
//   Audio::PostEvent("ui/ui_select");
//   auto fuse = Audio::PostEvent("gameplay/gem_fuse_loop", bomb);   fuse.SetPitch(1.2f);   fuse.Stop();
#pragma once
#include "engine/sound/Mixer.h"

namespace game {

class Entity;
class SoundEvents;

// What an event has started. All of it is harmless when that was nothing or has ended.
class SoundHandle {
public:
    struct Started {
        Ref<Voice> voice;
        float volume, pitch;  // as the event chose them
    };

    SoundHandle() = default;

    SoundHandle(std::vector<Started> all, float fadeOut) : m_all(std::move(all)), m_fadeOut(fadeOut) {}

    bool IsPlaying() const;

    void Stop() const { Stop(m_fadeOut); }

    void Stop(float fade) const;
    void SetVolume(float factor, float seconds = 0) const;  // both beside what the event has chosen
    void SetPitch(float factor, float seconds = 0) const;
    std::vector<Ref<Voice>> Voices() const;  // those that still play

private:
    std::vector<Started> m_all;
    float m_fadeOut = 0;
};

ENUM(SoundCategory, Music, Ambience, Effects)  // each is a bus of that name

class Audio {
public:
    // A name that no event has yet is silent; it is noted in the log once. A loop ends with the life of the object.
    static SoundHandle PostEvent(const std::string& name, const Ref<Entity>& object = nullptr, float delay = 0);
    static void StopEvent(const std::string& name);  // all that it has started
    static bool HasEvent(const std::string& name);
    // Events of content that arrives while the game runs; those in content/sounds/events are there from the start.
    static void AddEvents(const Ref<SoundEvents>& events);
    static void RemoveEvents(const Ref<SoundEvents>& events);

    static bool IsMuted(SoundCategory category);
    static void SetMuted(SoundCategory category, bool muted);
};

}  // namespace game
