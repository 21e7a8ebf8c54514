// Mixer: plays voices through a tree of buses. It runs inside the audio device, or wherever Render is called.
//   auto music = mixer.AddBus("Music");
//   auto voice = mixer.Play(sound, {.bus = music, .fadeIn = 0.5f, .loop = {true}});
//   voice->SetPitch(1.1f);   voice->Stop(1.5f);   music->SetVolume(0.3f, 0.5f);
//   music->Add(FilterKind::LowPass)->Set(FilterValue::Cutoff, 900, 0.5f);
// All of this is for the main thread. Changes reach the audio thread in their order at the start of a block; it never
// waits for the game. Whatever changes does so without a click, in 5 ms or in the time that is given.
#pragma once
#include <atomic>
#include <functional>
#include <mutex>

#include "engine/core/Ref.h"
#include "engine/sound/Sound.h"

namespace game {

class Bus;
class Mixer;
class Voice;

// What the game wants changed, on its way to the audio thread.
class MixerChanges {
public:
    template <class T, class F> void Post(T* object, F change) {  // the object lives until the change is made
        Post([object = Ref<T>(object), change = std::move(change)]() mutable { change(*object.Ptr()); });
    }

    void Run();    // the audio thread
    void Sweep();  // the main thread frees what was run
    void Close();  // nothing runs them any more

private:
    using Change = std::function<void()>;
    void Post(Change change);
    std::mutex m_lock;  // the audio thread only tries it
    std::vector<Change> m_posted, m_taken;
    bool m_new = false, m_closed = false;
};

class Filter : public Object {
public:
    Filter(std::shared_ptr<MixerChanges> changes, FilterKind kind);

    FilterKind Kind() const { return m_kind; }

    float Get(FilterValue value) const { return m_wanted[value]; }

    void Set(FilterValue value, float to, float seconds = 0);

    bool IsEnabled() const { return m_enabled; }

    void SetEnabled(bool enabled, float seconds = 0);

private:
    friend class Channel;
    FilterKind m_kind;
    FilterValues m_wanted;
    bool m_enabled = true;
    std::shared_ptr<MixerChanges> m_changes;

    // the audio thread's
    void Process(Block block);

    int Memory() const { return m_dsp->Memory(); }

    std::unique_ptr<Dsp> m_dsp;
    std::array<Glide, std::tuple_size_v<FilterValues::array>> m_values;
    Glide m_share{1};  // how much of it is heard
};

// What buses and voices have in common: filters, then a volume, then a way out.
class Channel : public Object {
public:
    float Volume() const { return m_wantedVolume; }

    void SetVolume(float volume, float seconds = 0);
    Ref<Filter> Add(FilterKind kind);  // behind those it has
    Ref<Filter> Find(FilterKind kind) const;

    const std::vector<Ref<Filter>>& Filters() const { return m_filters; }

    // How much of it is heard through another bus as well, a hall for example. A bus sends only to buses older than
    // itself.
    void SetSend(const Ref<Bus>& bus, float share, float seconds = 0);

    float Peak() const { return m_peak; }  // of what was heard last, 1 is full scale

    float Loudness() const { return m_loudness; }  // the same as its mean power

protected:
    explicit Channel(std::shared_ptr<MixerChanges> changes, int age);
    std::shared_ptr<MixerChanges> m_changes;
    int m_age;  // of buses: the master has 0, voices are younger than all
    float m_wantedVolume = 1;
    std::vector<Ref<Filter>> m_filters;

    // the audio thread's
    static constexpr int QUICK = 256;  // frames that a change takes at least

    static int Frames(float seconds) { return std::max(QUICK, ToFrames(seconds)); }

    // Filters the block, turns it from one gain to the next and passes it on.
    void Deliver(Block block, Stereo gainFrom, Stereo gainTo);

    bool IsQuiet() const { return m_quiet > m_memory; }  // so long that none of its filters has anything left

    void Measure(float peak, float power);

    struct Send {
        Bus* bus;
        Glide share;
    };

    Bus* m_into = nullptr;
    Bus* m_left = nullptr;  // where it went until now, while it moves over
    Glide m_moved{1};
    Glide m_volume{1};

private:
    std::vector<Filter*> m_chain;
    std::vector<Send> m_sending;
    int m_quiet = 0, m_memory = 0;
    std::atomic<float> m_peak = 0, m_loudness = 0;
};

class Bus : public Channel {
public:
    Bus(std::shared_ptr<MixerChanges> changes, std::string name, const Ref<Bus>& into, int age);

    const std::string& Name() const { return m_name; }

    const Ref<Bus>& Into() const { return m_parent; }  // null for the master

    // A second volume, multiplied with the first. It lets a mute switch act at once during a slow transition.
    void SetGain(float gain);

private:
    friend class Channel;
    friend class Mixer;
    std::string m_name;
    Ref<Bus> m_parent;

    // the audio thread's
    void Take(Block block, float share = 1, float shareTo = 1);
    void Mix();
    std::array<Stereo, BLOCK> m_sum{};
    Glide m_gain{1};
    bool m_fed = false;
};

struct PlayOptions {
    Ref<Bus> bus;  // the master when none is named
    float volume = 1, pitch = 1;
    float pan = 0;  // -1 left, 1 right
    float fadeIn = 0;
    float delay = 0;  // seconds from now, or
    double at = 0;    // a moment of the mixer's clock; both are kept to the sample
    double from = 0;  // seconds into the sound
    SoundLoop loop;
    int priority = 0;  // where too many voices play, the least important and then the oldest gives way
};

class Voice : public Channel {
public:
    Voice(std::shared_ptr<MixerChanges> changes, std::shared_ptr<SoundSource> source, const Ref<Sound>& sound,
          const PlayOptions& options);

    bool IsPlaying() const { return !m_stopped && !m_ended; }  // also while it is paused or waits for its start

    bool IsPaused() const { return m_paused; }

    void Stop(float fade = 0);
    void Pause(float fade = 0);
    void Resume(float fade = 0);  // also while it fades to its stop

    float Pitch() const { return m_wantedPitch; }

    void SetPitch(float factor, float seconds = 0);
    void SetPan(float pan, float seconds = 0);
    void SetBus(const Ref<Bus>& bus);
    void SetLoop(SoundLoop loop);

    double Position() const { return m_position; }  // seconds into the sound

    void Seek(double seconds);  // not for a source made by code
    // Works on its samples before the filters, on the audio thread.
    void SetProcess(std::function<void(Block)> process);

    int Priority() const { return m_priority; }

private:
    friend class Mixer;
    enum class Then : uint8_t { Play, Pause, Stop };
    Ref<Sound> m_sound;
    SoundLoop m_loop;
    int m_priority;
    float m_wantedPitch;
    bool m_stopped = false, m_paused = false;
    std::atomic<bool> m_ended = false;     // its source has nothing more to say
    std::atomic<bool> m_finished = false;  // its filters neither; the audio thread has let go of it
    std::atomic<double> m_position = 0;

    static constexpr float HIGHEST = 8;  // frames of the source for one that is heard
    bool Mix(int64_t clock);             // false: it has finished
    void Read(Block to);
    void Jump();
    void CloseGate(float fade, Then then);
    void GateClosed();
    std::shared_ptr<SoundSource> m_source, m_next;
    std::function<void(Block)> m_process;
    std::vector<Stereo> m_window;  // what was read of the source and is not played yet, after one frame that is
    std::size_t m_have = 1;
    double m_at = 0;  // in the window
    int64_t m_begin;  // a frame of the mixer's clock, or -1 less the frames until then
    Glide m_pitch, m_pan, m_gate{0};
    Then m_then = Then::Play;  // what follows when the gate has closed
    bool m_jumping = false, m_held = false, m_dry = false;
};

class Mixer {
public:
    Mixer();
    ~Mixer();  // no device may call it any more
    Mixer(const Mixer&) = delete;

    Ref<Bus> Master() const { return m_buses.front(); }

    Ref<Bus> AddBus(const std::string& name, const Ref<Bus>& into = nullptr);
    Ref<Bus> FindBus(std::string_view name) const;  // null when there is none

    const std::vector<Ref<Bus>>& Buses() const { return m_buses; }

    // Never null; a sound that cannot be played gives a voice that has ended.
    Ref<Voice> Play(const Ref<Sound>& sound, const PlayOptions& options = {});

    Ref<Voice> Play(std::shared_ptr<SoundSource> source, const PlayOptions& options = {}) {
        return Start(std::move(source), nullptr, options);
    }

    void SetMostVoices(int count) { m_mostVoices = count; }

    int VoiceCount() const;

    double Clock() const { return m_clock; }  // seconds of sound made so far; stands still while paused

    void SetPaused(bool paused) { m_paused = paused; }

    float Limited() const { return m_limited; }  // what the limiter leaves of the whole, 1 while it has nothing to do

    void Update();  // once a frame: lets go of voices that have finished

    void Render(Block out);  // the audio thread

private:
    void MixBlock();
    bool MakeRoom(int priority);
    Ref<Voice> Start(std::shared_ptr<SoundSource> source, const Ref<Sound>& sound, PlayOptions options);
    std::shared_ptr<MixerChanges> m_changes = std::make_shared<MixerChanges>();
    std::vector<Ref<Bus>> m_buses;  // the master first
    std::vector<Ref<Voice>> m_voices;
    int m_mostVoices = 48;
    std::atomic<double> m_clock = 0;
    std::atomic<bool> m_paused = false;
    std::atomic<float> m_limited = 1;

    // the audio thread's
    std::vector<Voice*> m_playing;
    std::vector<Bus*> m_mixing;  // the oldest first
    std::array<Stereo, BLOCK> m_out{};
    std::size_t m_given = BLOCK;  // frames of m_out that were handed out
    int64_t m_frames = 0;
    Limiter m_limiter;
    Glide m_gate{1};
};

}  // namespace game
