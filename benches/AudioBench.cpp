// The cost of the audio tree, beside the same voices played on the mixer directly.
#include "Compare.h"
#include "audio/Core.h"
#include "audio/banks/AudioBundle.h"
#include "audio/nodes/AudioNode.h"
#include "audio/player/AudioCoreSettings.h"
#include "audio/player/AudioManager.h"
#include "audio/player/AudioPlayer.h"
#include "engine/sound/AudioOutput.h"

using namespace game;
using namespace game::audio;

namespace {

constexpr const char* EVENT = "gameplay/bubbles/pop";
constexpr int POPS = 100, DEVICE_BUFFER = 512;

// A tree that is five nodes deep and set up as the game's is. The event chooses one of three takes.
class Stage {
public:
    explicit Stage(bool loops) : m_loops(loops) {
        StaticReset::RunAll();
        Assets::Put("pop", m_sound = New<Sound>(std::vector<Stereo>(loops ? SAMPLE_RATE : BLOCK, {0.01f, 0.01f})));
        auto root = Add(nullptr, {{"Volume", "1"}});
        auto sfx = Add(root, {{"Category", "1"}, {"Priority", "128"}, {"Indestructible", "1"}, {"FadeOut", "0.06"}});
        sfx->AudioMixerGroupName = "Effects";
        auto bubbles = Add(sfx, {{"Volume", "0.8"}, {"LoopClip", loops ? "1" : "0"}});
        auto pop = Add(bubbles, {{"Volume", "0.5"}, {"PitchRandomization", "1.005|1.015"}, {"DefaultPlayType", "2"}});
        pop->AddNewNodeAction()->EventName = EVENT;
        for (auto key : {"master/bubbles/pop_1", "master/bubbles/pop_2", "master/bubbles/pop_3"}) {
            Add(pop, {{"_audioClipEnabled", "1"}, {"_audioClipKey", key}});
            m_bundle->AudioContents.push_back(New<AudioContent>("pop", "", key));
        }
        m_bundle->SetNodes(root, m_nodes);
        AudioManager::ResetMasterHierarchy(m_bundle);
        m_player = AudioManager::ActiveAudioPlayer();
    }

    ~Stage() { StaticReset::RunAll(); }

    void Start(bool throughTree, int count) {
        auto& mixer = AudioOutput::GetMixer();
        PlayOptions options{.bus = mixer.FindBus("Effects"), .volume = 0.4f, .pitch = 1.01f, .loop = {m_loops}};
        for (int i = 0; i < count; ++i) {
            if (throughTree)
                Core::PostEvent(EVENT);
            else
                mixer.Play(m_sound, options);
        }
        if (throughTree) m_player->LateUpdate();
    }

    void StepPlayer() {
        m_player->LateUpdate();
        m_player->Update();
    }

    void Render(int frames) {
        AudioOutput::GetMixer().Render(Block(m_out).first(static_cast<std::size_t>(frames)));
        AudioOutput::GetMixer().Update();
    }

private:
    Ref<AudioNode> Add(const Ref<AudioNode>& parent, std::map<const char*, const char*> entries) {
        auto node = m_nodes.emplace_back(New<AudioNode>());
        for (auto [name, data] : entries) node->AddSerializedParameter(name, data);
        node->OnAfterDeserialize();
        node->CreateNodeGUID();
        node->SetParent(parent);
        return node;
    }

    bool m_loops;
    Ref<Sound> m_sound;
    Ref<AudioBundle> m_bundle = New<AudioBundle>();
    std::vector<Ref<AudioNode>> m_nodes;
    Ref<AudioPlayer> m_player;
    std::array<Stereo, SAMPLE_RATE / 60> m_out;
};

// In the game, other objects keep the heap from shrinking. Here it would shrink whenever the voices are freed, and the
// page faults would slow down either side at random. The returned block lies above room for all of the voices.
std::vector<char> PinHeap() {
    std::vector<std::vector<char>> blocks(4 * POPS, std::vector<char>(16 * 1024));
    return std::move(*std::ranges::max_element(blocks, {}, [](auto& block) { return block.data(); }));
}

// Only the main thread's work is timed. The pops are mixed to their end in between.
template <bool THROUGH_TREE> void Pops(benchmark::State& s) {
    Stage stage(/*loops=*/false);
    auto pin = PinHeap();
    for (auto _ : s) {
        stage.Start(THROUGH_TREE, POPS);
        s.PauseTiming();
        stage.Render(3 * BLOCK);
        s.ResumeTiming();
        if (THROUGH_TREE) stage.StepPlayer();
    }
    if (AudioManager::ActiveEmitterCount() > 0) s.SkipWithError("The pops were not recycled.");
}

template <bool THROUGH_TREE> void Second(benchmark::State& s) {
    Stage stage(/*loops=*/true);
    stage.Start(THROUGH_TREE, AudioOutput::REAL_VOICES);
    for (auto _ : s) {
        for (int frame = 0; frame < 60; ++frame) {
            stage.Render(SAMPLE_RATE / 60);
            if (THROUGH_TREE) stage.StepPlayer();
        }
    }
}

double ThreadNanoseconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return 1e9 * static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec);
}

// Each round is a second that begins with all voices starting at once. The device asks for a buffer every 10.7 ms.
// It counts the thread's own time, because the audio thread of a device is not made to wait for other programs.
void WorstBuffer(benchmark::State& s) {
    Stage stage(/*loops=*/true);
    double worst = 0;
    for (auto _ : s) {
        for (auto& emitter : AudioManager::ActiveAudioPlayer()->ActiveEmitters()) emitter->Stop(0);
        stage.StepPlayer();
        stage.Render(DEVICE_BUFFER);
        stage.Start(/*throughTree=*/true, AudioOutput::REAL_VOICES);
        for (int frames = 0; frames < SAMPLE_RATE; frames += DEVICE_BUFFER) {
            double before = ThreadNanoseconds();
            stage.Render(DEVICE_BUFFER);
            worst = std::max(worst, ThreadNanoseconds() - before);
            stage.StepPlayer();
        }
    }
    s.counters[Compare::FIGURE] = worst;
}

const Compare s_pops("audio: post, start and recycle 100 pops", &Pops<true>, "100 bare voices started", &Pops<false>);
const Compare s_second("audio: a second of 64 voices", &Second<true>, "the same voices bare", &Second<false>);
const Compare s_buffer("audio: the worst buffer of 64 voices", &WorstBuffer, "", nullptr, /*rounds=*/3);

}  // namespace
