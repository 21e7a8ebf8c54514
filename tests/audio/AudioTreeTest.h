// A fixture that builds a small audio tree of pure tones, and measures what the mixer makes of it.
#pragma once
#include <numbers>

#include "Support.h"
#include "audio/Core.h"
#include "audio/banks/AudioBundle.h"
#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/player/AudioCoreSettings.h"
#include "audio/player/AudioManager.h"
#include "engine/sound/AudioOutput.h"

namespace game::audio {

// SetUp starts the engine with two nodes waiting, Root and Root/Sfx. Add and Tone collect further
// nodes and sounds, Bundle and Load turn what has been collected into a bundle, and Play posts an
// event. Listen then runs frames and returns the samples rendered meanwhile, which the measuring
// methods turn into levels or letters. A test must load the first bundle before others can hang
// below its nodes.
class AudioTreeTest : public GameTest {
protected:
    using Type = NodeAction::ActionType;
    using Entries = std::vector<std::string>;

    static constexpr float AMPLITUDE = 0.2f;
    // The tones lie 1000 Hz apart, and 10 ms hold 5, 15 and 25 whole periods of them, so even the
    // short windows of Melody can tell them apart.
    static constexpr int A = 500, B = 1500, C = 2500;  // Hertz.

    void SetUp() override {
        GameTest::SetUp();
        StartEngine();
    }

    void TearDown() override {
        // Checked before the base class takes the game down, so warnings logged by that do not
        // count.
        for (auto& line : m_warnings) ADD_FAILURE() << "unexpected warning: " << line;
        GameTest::TearDown();
    }

    void StartEngine() {
        auto settings = New<AudioCoreSettings>();
        settings->MasterAudioGroup = "";
        // The bus Half makes routing measurable, because a tone that passes through it arrives at
        // half its level.
        settings->MainAudioMixer = Read<MixerSetup>("sounds/Mixer", R"({
            "buses": [ { "name": "Music", "exposed": "MusicVolume" }, { "name": "Effects", "exposed": "SfxVolume" },
                       { "name": "Half", "volume": 0.5 } ],
            "snapshots": { "Default": {}, "Loud": { "Music": { "volume": 2 } } } })");
        settings->ExposedMusicVolumeKey = "MusicVolume";
        settings->ExposedSfxVolumeKey = "SfxVolume";
        AudioManager::ResetAudioCoreSettings(settings);
        AudioOutput::OnRendered().Add(
            [this](std::span<const Stereo> block) { m_heard.insert(m_heard.end(), block.begin(), block.end()); });
        // These two nodes wait in m_nodes, so the first bundle that a test makes becomes the
        // master with Root at its top.
        Add("Root", {"Volume: 1", "Category: 4"});
        Add("Root/Sfx", {"Category: 1"});
    }

    // Reads a content file from a text.
    template <class T> static Ref<T> Read(const std::string& path, const std::string& text) {
        auto asset = New<T>();
        Assets::Put(path, asset);
        auto json = Json::Parse(text);
        Fields fields(json);
        asset->Describe(fields);
        asset->OnEnabled();
        return asset;
    }

    static std::string ToneFile(int hertz, double seconds) {
        auto path = "tones/" + std::to_string(hertz) + "-" + std::to_string(seconds);
        // A tone is made once and then found by its path, such as "tones/500-0.200000" for 500 Hz
        // and 0.2 s.
        if (Assets::TryGet<Sound>(path)) return path;
        std::vector<Stereo> frames;
        for (int i = 0; i < ToFrames(seconds); ++i) {
            auto sample = static_cast<float>(AMPLITUDE * std::sin(2 * std::numbers::pi * hertz * i / SAMPLE_RATE));
            frames.push_back({sample, sample});
        }
        Assets::Put(path, New<Sound>(frames));
        return path;
    }

    // The path is the GUID of the node. Paths that do not start with "Root" lie below "Root/Sfx".
    Ref<AudioNode> Add(std::string path, Entries entries = {}) {
        if (!path.starts_with("Root")) path = "Root/Sfx/" + path;
        auto slash = path.rfind('/');
        // For "Event/inner" the full path is "Root/Sfx/Event/inner", the name "inner" and the
        // parent "Root/Sfx/Event". "Root" has no slash: npos + 1 wraps to 0, the whole path
        // becomes the name, and no parent is stored.
        entries.push_back("NodeName: " + path.substr(slash + 1));
        entries.push_back("_nodeGUID: " + path);
        if (slash != path.npos) entries.push_back("_parentGUID: " + path.substr(0, slash));
        auto node = m_nodes.emplace_back(New<AudioNode>());
        for (auto& entry : entries) {
            AudioNode::SerializedParameter stored{entry};
            node->AddSerializedParameter(stored.GetName(), stored.GetSerializedData());
        }
        // Runs after all entries are in, as the node takes its values from them here.
        node->OnAfterDeserialize();
        return node;
    }

    Ref<AudioNode> Tone(const std::string& path, int hertz, double seconds, Entries entries = {}) {
        // The node and its content share the path as it was passed in, without the "Root/Sfx/"
        // that Add may put before it. This common key joins the two.
        entries.insert(entries.end(), {"_audioClipEnabled: 1", "_audioClipKey: " + path});
        m_contents.push_back(New<AudioContent>(ToneFile(hertz, seconds), "", path));
        return Add(path, entries);
    }

    // Makes the node answer to an event, which has the node's name unless another is given.
    static Ref<NodeAction> Event(const Ref<AudioNode>& node, Type type = Type::Play, const std::string& name = "") {
        auto action = node->AddNewNodeAction();
        action->ExecutedAction = type;
        node->RenameNodeAction(action, name.empty() ? node->Name() : name);
        return action;
    }

    // Makes a bundle of the nodes that were added since the last one.
    Ref<AudioBundle> Bundle(const std::string& path) {
        auto bundle = New<AudioBundle>();
        Assets::Put(path, bundle);
        // The first node added since the last bundle becomes the root, so a test must add the top
        // node first, and at least one node.
        bundle->SetNodes(m_nodes.front(), m_nodes);
        bundle->AudioContents = std::exchange(m_contents, {});
        m_nodes.clear();
        return bundle;
    }

    Ref<AudioBundle> Load(const std::string& path = "bundles/Master") {
        auto bundle = Bundle(path);
        AudioManager::LoadAudioBundle(bundle);
        return bundle;
    }

    static Ref<PlaybackInstance> Play(const std::string& event, const Ref<Entity>& object = nullptr) {
        return Core::PostEvent(event, object)->GetFirstLaunchedPlaybackInstance();
    }

    // Runs frames of 10 ms, and returns what was heard meanwhile.
    std::vector<Stereo> Listen(double seconds) {
        // Drops what was rendered before this call.
        m_heard.clear();
        // Rounds because a quotient such as 0.05 / 0.01 may land just below 5, and a plain cast
        // would then lose a frame.
        RunFrames(static_cast<int>(std::lround(seconds / 0.01)), 0.01);
        return std::exchange(m_heard, {});
    }

    // Returns the amplitude at one frequency, where 1 is a tone as it is stored.
    static float LevelIn(const std::vector<Stereo>& sound, double hertz, float Stereo::* side = &Stereo::left) {
        // Correlates the sound with a sine and a cosine, so the phase of the tone does not matter.
        // The window fades both ends to zero, which keeps other tones from leaking in, and its
        // mean is 1. A tone of amplitude 0.2 thus sums to 0.2 * count / 2, and the scaling at the
        // end turns that into 1.
        double sine = 0, cosine = 0, count = static_cast<double>(sound.size()), turn = 2 * std::numbers::pi;
        for (std::size_t i = 0; i < sound.size(); ++i) {
            auto at = static_cast<double>(i);
            double windowed = sound[i].*side * (1 - std::cos(turn * at / count));
            sine += windowed * std::sin(turn * hertz * at / SAMPLE_RATE);
            cosine += windowed * std::cos(turn * hertz * at / SAMPLE_RATE);
        }
        return static_cast<float>(2 * std::hypot(sine, cosine) / count / AMPLITUDE);
    }

    static float PeakIn(const std::vector<Stereo>& sound) {
        float peak = 0;
        // A sample that is not finite sets the peak to 1e9, and max keeps it there, so one bad
        // frame fails a test on the peak.
        for (auto& frame : sound) peak = std::isfinite(frame.left + frame.right) ? std::max(peak, frame.Peak()) : 1e9f;
        return peak;
    }

    std::vector<Stereo> Settled() {  // What is heard once the last change has taken effect.
        Listen(0.03);
        return Listen(0.05);
    }

    float Level(double hertz) { return LevelIn(Settled(), hertz); }

    static std::string TonesIn(const std::vector<Stereo>& sound) {
        std::string tones;
        for (auto [name, hertz] : {std::pair('A', A), {'B', B}, {'C', C}})
            if (LevelIn(sound, hertz) > 0.3f) tones += name;
        // A tone at half volume still counts, at 0.5, while weak remains of others do not. The
        // letters come in the order A, B, C, whatever their loudness.
        return tones;
    }

    std::string Tones() { return TonesIn(Settled()); }

    // Returns the tones in the order in which they began.
    std::string Melody(double seconds) {
        std::string melody, sounding;
        // Listens in windows of 10 ms and adds a tone when the window before lacked it. The
        // windows "A", "AB", "B", "A" give "ABA", so a tone that pauses for a whole window counts
        // again.
        for (double time = 0; time < seconds; time += 0.01) {
            auto now = TonesIn(Listen(0.01));
            for (char tone : now)
                if (sounding.find(tone) == sounding.npos) melody += tone;
            sounding = now;
        }
        return melody;
    }

    void ExpectWarning(const std::string& part) {
        auto found = std::ranges::find_if(m_warnings, [&](auto& line) { return line.find(part) != line.npos; });
        // A failed ASSERT leaves this method, so erase below never gets the end iterator.
        ASSERT_NE(found, m_warnings.end()) << "no warning has \"" << part << "\"";
        m_warnings.erase(found);
    }

    std::vector<Ref<AudioNode>> m_nodes;
    std::vector<Ref<AudioContent>> m_contents;

private:
    std::vector<Stereo> m_heard;
    std::vector<std::string> m_warnings;
    LogListener m_listener{[this](game::LogLevel level, const std::string& line) {
        // Takes warnings only, because the listener of the base class already collects the errors.
        if (level == game::LogLevel::Warning) m_warnings.push_back(line);
    }};
};

}  // namespace game::audio
