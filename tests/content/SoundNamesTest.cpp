#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>

#include "audio/banks/AudioBundle.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/player/AudioManager.h"
#include "engine/scene/Content.h"
#include "shared/sound/AudioBoosterRegistry.h"
#include "shared/sound/SoundTest.h"
#include "sounds/Script.h"

namespace game::sound {
namespace {

namespace fs = std::filesystem;
using audio::AudioManager;

class SoundNamesTest : public SoundTest {
protected:
    void SetUp() override {
        SoundTest::SetUp();
        for (auto& name : Content::List(".json", "sounds/bundles"))
            if (auto bundle = Assets::TryGet<audio::AudioBundle>(name);
                bundle && !AudioManager::IsAudioBundleLoaded(bundle))
                AudioManager::LoadAudioBundle(bundle);
    }

    static bool Exists(const std::string& event) { return !audio::Core::GetNodesForEventName(event).empty(); }

    static bool LooksLikeAnEvent(std::string_view text) {
        for (auto* start : {"ui/ui_", "ui/feedback_", "ui/purchaseflow/", "ui_", "gp_", "amb_", "mus_", "gameplay/",
                            "event/", "character/", "music/"})
            if (text.starts_with(start)) return true;
        return false;
    }

    // Reads which family or sound each event of the tree plays. A mix such as "a+b" counts as a source of its own.
    static std::map<std::string, std::string> SourcesOfEvents() {
        std::map<std::string, std::string> sources;
        auto sounds = fs::path(Content::Find("sounds/README.md")).parent_path();
        for (auto& file : fs::recursive_directory_iterator(sounds.parent_path())) {
            bool isBranch = file.path().string().starts_with((sounds / "tree/").string());
            if (!(isBranch && file.path().extension() == ".txt") && file.path().filename() != "sounds.txt") continue;
            std::ifstream text(file.path());
            for (std::string line; std::getline(text, line);) {
                std::string name, source;
                if (line.starts_with(' ') && std::istringstream(line) >> name >> source && name.ends_with(':'))
                    sources[name.substr(0, name.size() - 1)] = source;
            }
        }
        return sources;
    }

    // Finds the texts that look like an event, and whatever is passed to a post or stands in a field for an event.
    static std::vector<std::string> NamesIn(const std::string& line) {
        static const std::regex BEFORE(R"re((PostEvent\(|StopAudioEvents\(|Audio(Event)?": )$)re");
        static const std::regex TRIGGER(R"re(AnimationEventTrigger\(([^)]+)\))re");
        std::vector<std::string> names;
        auto parts = Split(line, '"');
        for (std::size_t i = 1; i + 1 < parts.size(); i += 2) {
            std::string text(parts[i]);
            bool mayBePosted = parts[i - 1].ends_with("(") || parts[i - 1] == ": ";
            auto length = static_cast<std::size_t>(parts[i].data() - line.data()) - 1;
            auto before = line.substr(0, length).substr(length - std::min<std::size_t>(length, 20));
            bool isPosted = mayBePosted &&
                            (before.find("Event") != before.npos || before.find("Audio") != before.npos) &&
                            std::regex_search(before, BEFORE);
            if (std::smatch match;
                text.find("AnimationEventTrigger(") != text.npos && std::regex_search(text, match, TRIGGER))
                names.push_back(match[1]);
            else if ((isPosted || LooksLikeAnEvent(text)) && !text.empty() && !text.ends_with('_') &&
                     !text.ends_with('/'))
                names.push_back(text);
        }
        return names;
    }
};

TEST_F(SoundNamesTest, EveryNameInTheCodeAndInTheContentHasASound) {
    auto content = fs::path(Content::Find("sounds/README.md")).parent_path().parent_path();
    std::set<std::string> found;
    for (auto& folder : {content, content.parent_path() / "src"}) {
        for (auto& file : fs::recursive_directory_iterator(folder)) {
            auto extension = file.path().extension();
            if (extension != ".json" && extension != ".cpp" && extension != ".h") continue;
            std::ifstream text(file.path());
            for (std::string line; std::getline(text, line);) {
                if (Trim(line).starts_with("//") || line.starts_with("#include")) continue;
                for (auto& name : NamesIn(line))
                    if (found.insert(name).second)
                        EXPECT_TRUE(Exists(name))
                            << name << " in " << file.path() << " needs a line in content/sounds/tree.";
            }
        }
    }
    EXPECT_GT(found.size(), 100u) << "The search has stopped finding the names.";
}

TEST_F(SoundNamesTest, EveryBoosterBallHasItsSounds) {
    using namespace records;
    auto registry = New<AudioBoosterRegistry>();
    std::set<std::string> names;
    for (auto bird : {BirdType::None, BirdType::Rusk, BirdType::Quillo, BirdType::Gusk})
        for (int action = -1; action < 4; ++action)
            for (int size = -1; size < 4; ++size)
                for (bool isSuper : {false, true})
                    names.insert(registry->GetBoosterBallEventString(bird, static_cast<BoosterActionType>(action),
                                                                     isSuper, size, /*isWinStreak2=*/false));
    names.erase("");
    EXPECT_EQ(names.size(), 12u + 12 + 9 + 3 + 3);
    for (auto& name : names) EXPECT_TRUE(Exists(name)) << name;
}

TEST_F(SoundNamesTest, EveryEventIsHeardWithinTheBandsOfItsCategoryAndItsFamily) {
    // LUFS of the loudest fifth of a second at the start. Collisions are the quietest effects, and blasts the loudest.
    const std::map<audio::AudioCategory, std::pair<float, float>> bands = {
        {audio::AudioCategory::Sfx, {-33, -8}},
        {audio::AudioCategory::Music, {-34, -10}},
        {audio::AudioCategory::Ambience, {-46, -24}}};
    auto sources = SourcesOfEvents();
    std::map<std::string, std::vector<std::pair<float, std::string>>> families;
    auto hierarchy = AudioManager::ActiveHierarchy();
    AudioOutput::GetMixer().FindBus("Hall")->SetVolume(0);  // Its tail would be counted for the next event.
    for (auto& [name, actions] : hierarchy->NamedNodeActions()) {
        if (!audio::IsPlayAction(actions.front()->ExecutedAction)) continue;
        auto node = actions.front()->Node();
        node->SetParameterValueAndEnable(audio::FloatParameter::Probability, 1.0f, /*runtimeOnly=*/true);
        auto category = node->GetCombinedCategory();
        auto result = audio::Core::PostEvent(name);
        float loudness = synth::Loudness(Listen(category == audio::AudioCategory::Sfx ? 0.8 : 3), 0.2f);
        auto [least, most] = bands.at(category);
        EXPECT_TRUE(loudness > least && loudness < most) << name << " has " << loudness << " LUFS.";
        families[sources.at(name)].emplace_back(loudness, name);
        for (auto& action : result->PostedActions) action->StopAllPlayback(0.0f);
        RunFrames(2);
    }

    // The styles reach from "soft" to "huge", which is 4.4 dB below and 2.6 dB above the plain sound.
    constexpr float FAMILY_BAND = 6;
    for (auto& [family, members] : families) {
        std::ranges::sort(members);
        float usual = members[members.size() / 2].first;
        for (auto& [loudness, name] : members)
            EXPECT_NEAR(loudness, usual, FAMILY_BAND) << name << " stands out from its family " << family << ".";
    }
}

// Music stands in keys that share the notes of C major. A sound that varies its pitch by chance, such as a thud, and a
// short or quiet part of a sound have no note.
TEST_F(SoundNamesTest, EveryNoteLiesInTheKeyOfTheMusic) {
    std::map<std::string, std::vector<float>> notes;  // In semitones above C, by clip.
    for (auto& file : fs::directory_iterator(fs::path(Content::Find("sounds/README.md")).parent_path())) {
        if (file.path().extension() != ".txt") continue;
        std::stringstream text;
        text << std::ifstream(file.path()).rdbuf();
        for (auto& sound : synth::ReadScript(file.path(), text.str()).sounds) {
            auto& found = notes[file.path().stem().string() + "/" + sound.name];
            for (auto& layer : sound.layers) {
                if (layer.wave == synth::Wave::Noise || !layer.filters.empty()) continue;
                if (layer.level < 0.3f || layer.hold + layer.decay < 0.15f) continue;
                for (auto& note : layer.notes) found.push_back(12 * std::log2(note.back().value / 261.626f));
            }
        }
    }
    int count = 0;
    for (auto& node : AudioManager::ActiveHierarchy()->Nodes()) {
        auto clip = node->AudioClipKey.substr(node->AudioClipKey.find('/') + 1);
        if (!notes.contains(clip)) clip = clip.substr(0, clip.find_last_not_of("0123456789") + 1);  // One of its takes.
        auto vary = node->GetCombinedValue(audio::RangeParameter::PitchRandomization);
        if (!notes.contains(clip) || vary.UpperBound > 1.026f) continue;
        float moved = 12 * std::log2(node->GetCombinedValue(audio::FloatParameter::Pitch));
        for (float note : notes.at(clip)) {
            ++count;
            float aboveC = std::fmod(note + moved + 120, 12.0f);
            bool isInKey = std::ranges::any_of(std::array{0, 2, 4, 5, 7, 9, 11, 12}, [&](int key) {
                return std::fabs(aboveC - static_cast<float>(key)) < 0.4f;
            });
            EXPECT_TRUE(isInKey) << clip << " below " << node->ParentPtr()->Name() << ", moved by " << moved
                                 << " semitones, plays a note " << aboveC << " semitones above C.";
        }
    }
    EXPECT_GT(count, 500);
}

}  // namespace
}  // namespace game::sound
