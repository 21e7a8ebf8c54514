#include "engine/sound/Audio.h"

#include "engine/core/Game.h"
#include "engine/render/Camera.h"
#include "engine/scene/Content.h"
#include "engine/scene/Frame.h"
#include "engine/scene/InThisLife.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/SoundEvent.h"

namespace game {
namespace {

struct EventState {
    Ref<SoundEvents> file;
    const SoundEvent* event;
    std::vector<SoundHandle> playing;
    std::size_t next = 0, step = 0;
    double last = -1e9;  // when its last sound began, by Time::Unscaled
};

struct Follower {  // a loop and the object it belongs to
    SoundHandle sound;
    InThisLife object;
    float width;
};

class Director {
public:
    Director() {
        for (auto& name : Content::List(".json"))
            if (name.starts_with("sounds/events/"))
                if (auto file = Assets::TryGet<SoundEvents>(name)) Add(file);
    }

    SoundHandle Post(const std::string& name, const Ref<Entity>& object, float delay);
    void Stop(const std::string& name);

    bool Has(const std::string& name) const { return m_events.count(name); }

    void Add(const Ref<SoundEvents>& file);
    void Remove(const Ref<SoundEvents>& file);
    void Step();

    Mixer& mixer = AudioOutput::GetMixer();
    std::array<bool, 3> muted{};

private:
    static float PanOf(const Entity& object, float width);

    static float Choose(SoundRange range) { return s_random.Range(range.from, range.to); }

    static std::vector<Ref<Sound>> ChooseSounds(EventState& state);
    static float ChoosePitch(EventState& state, bool goesOn);
    static bool Admit(EventState& state, double& start);
    // The game's own source must give the same numbers whether anybody listens or not.
    static inline Random s_random{1};
    std::map<std::string, EventState> m_events;
    std::set<std::string> m_unknown;
    std::vector<Follower> m_followers;
};

std::unique_ptr<Director> s_director;

Director& Get() {
    if (!s_director) s_director = std::make_unique<Director>();
    return *s_director;
}

STATIC_RESET(ForgetAudio) { s_director.reset(); }

void Director::Add(const Ref<SoundEvents>& file) {
    for (auto& [name, event] : file->events) {
        if (!m_events.try_emplace(name, EventState{file, &event, {}}).second)
            Assets::Report(file->Path() + ": the sound event " + name + " stands in another file, too");
        else if (!mixer.FindBus(event.bus))
            Assets::Report(file->Path() + ": " + name + ": no bus is named " + event.bus);
    }
}

void Director::Remove(const Ref<SoundEvents>& file) {
    for (auto it = m_events.begin(); it != m_events.end();) {
        if (it->second.file == file) {
            Stop(it->first);
            it = m_events.erase(it);
        } else {
            ++it;
        }
    }
}

// --- events

std::vector<Ref<Sound>> Director::ChooseSounds(EventState& state) {
    auto& all = state.event->sounds;
    if (all.size() < 2 || state.event->choice == SoundChoice::Together) return all;
    auto chosen = state.next;
    if (state.event->choice == SoundChoice::Random) {  // one of the others
        chosen = static_cast<std::size_t>(s_random.Range(0, static_cast<int>(all.size()) - 1));
        if (chosen >= state.next) ++chosen;
        state.next = chosen;
    } else {
        state.next = (chosen + 1) % all.size();
    }
    return {all[chosen]};
}

float Director::PanOf(const Entity& object, float width) {
    if (width == 0) return 0;
    for (auto& camera : Camera::All())
        if (camera->Mask() >> object.Layer() & 1)
            return width * std::clamp(2 * camera->ToViewport(object.Position()).x - 1, -1.0f, 1.0f);
    return 0;
}

float Director::ChoosePitch(EventState& state, bool goesOn) {
    float semitones = Choose(state.event->pitch);
    auto& climb = state.event->climb;
    if (!climb.empty()) {
        state.step = goesOn ? std::min(state.step + 1, climb.size() - 1) : 0;
        semitones += climb[state.step];
    }
    return SemitonesToPitch(semitones);
}

// Whether the event may sound once more; start is moved to when it is its turn.
bool Director::Admit(EventState& state, double& start) {
    auto& event = *state.event;
    if (std::abs(start - state.last) < event.cooldown) return false;
    if (event.apart > 0) {
        double turn = state.last + event.apart;
        if (event.most > 0 && turn - start > event.apart * static_cast<float>(event.most)) return false;
        start = std::max(start, turn);
    }
    std::erase_if(state.playing, [](auto& sound) { return !sound.IsPlaying(); });
    if (event.most > 0 && state.playing.size() >= static_cast<std::size_t>(event.most)) {
        state.playing.front().Stop();
        state.playing.erase(state.playing.begin());
    }
    return true;
}

SoundHandle Director::Post(const std::string& name, const Ref<Entity>& object, float delay) {
    auto found = m_events.find(name);
    if (found == m_events.end()) {
        if (!name.empty() && m_unknown.insert(name).second) LogInfo("no sound event is named " + name);
        return {};
    }
    auto& state = found->second;
    auto& event = *state.event;
    for (auto& other : event.stops) Stop(other);
    double now = Time::Unscaled(), start = now + std::max(delay, 0.0f);
    if (event.sounds.empty() || !Admit(state, start)) return {};

    PlayOptions options;
    options.bus = mixer.FindBus(event.bus);
    options.volume = Choose(event.volume);
    options.pitch = ChoosePitch(state, std::abs(start - state.last) <= event.climbPause);
    options.pan = object ? PanOf(*object, event.width) : 0;
    options.fadeIn = event.fadeIn;
    options.delay = static_cast<float>(start - now);
    options.loop = {event.loop, event.loopFrom};
    options.priority = event.priority;
    state.last = start;
    std::vector<SoundHandle::Started> all;
    for (auto& one : ChooseSounds(state))
        if (auto voice = mixer.Play(one, options); voice->IsPlaying())
            all.push_back({voice, options.volume, options.pitch});
    if (all.empty()) return {};
    SoundHandle sound(std::move(all), event.fadeOut);
    state.playing.push_back(sound);
    if (event.loop && object) m_followers.push_back({sound, InThisLife(object), event.width});
    return sound;
}

void Director::Stop(const std::string& name) {
    auto found = m_events.find(name);
    if (found == m_events.end()) return;
    for (auto& sound : found->second.playing) sound.Stop();
    found->second.playing.clear();
}

void Director::Step() {
    std::erase_if(m_followers, [](Follower& f) {
        bool gone = !f.object;
        if (gone) f.sound.Stop();
        if (!gone && f.width > 0)
            for (auto& voice : f.sound.Voices()) voice->SetPan(PanOf(*f.object, f.width), 0.05f);
        return gone || !f.sound.IsPlaying();
    });
}

void StepAudio() {
    if (s_director) s_director->Step();
}

FRAME_STEP(Phase::Input, StepAudio);  // also runs while the application is paused

}  // namespace

// --- what an event has started

bool SoundHandle::IsPlaying() const {
    return std::any_of(m_all.begin(), m_all.end(), [](auto& p) { return p.voice->IsPlaying(); });
}

void SoundHandle::Stop(float fade) const {
    for (auto& p : m_all) p.voice->Stop(fade);
}

void SoundHandle::SetVolume(float factor, float seconds) const {
    for (auto& p : m_all) p.voice->SetVolume(p.volume * factor, seconds);
}

void SoundHandle::SetPitch(float factor, float seconds) const {
    for (auto& p : m_all) p.voice->SetPitch(p.pitch * factor, seconds);
}

std::vector<Ref<Voice>> SoundHandle::Voices() const {
    std::vector<Ref<Voice>> voices;
    for (auto& p : m_all)
        if (p.voice->IsPlaying()) voices.push_back(p.voice);
    return voices;
}

// --- the door

SoundHandle Audio::PostEvent(const std::string& name, const Ref<Entity>& object, float delay) {
    return Get().Post(name, object, delay);
}

void Audio::StopEvent(const std::string& name) { Get().Stop(name); }

bool Audio::HasEvent(const std::string& name) { return Get().Has(name); }

void Audio::AddEvents(const Ref<SoundEvents>& events) { Get().Add(events); }

void Audio::RemoveEvents(const Ref<SoundEvents>& events) { Get().Remove(events); }

bool Audio::IsMuted(SoundCategory category) { return Get().muted[static_cast<std::size_t>(category)]; }

void Audio::SetMuted(SoundCategory category, bool muted) {
    Get().muted[static_cast<std::size_t>(category)] = muted;
    if (auto bus = Get().mixer.FindBus(ToString(category))) bus->SetGain(muted ? 0 : 1);
}

}  // namespace game
