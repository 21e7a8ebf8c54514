// A node of the audio tree while it is compiled, and the words that set its values.
#pragma once
#include <map>
#include <span>
#include <string>
#include <vector>

namespace game::synth {

struct TreeNode {
    // The numbers are those of the stored form.
    enum class PlayType { Play, Random, RandomAvoidRepeat, Next };

    // Applies the setting that begins the words, and returns how many words it took: 0 when it is no setting.
    std::size_t ApplySetting(std::span<const std::string> words);
    void ApplyStyle(const TreeNode& style);  // Volume and pitch multiply; everything else replaces.

    std::string name, clip, bus;
    float volume = 1, semitones = 0;
    std::map<std::string, std::string> entries;  // The other stored entries, by their stored names.
    std::vector<float> climb;                    // Semitones, one for each post in turn.
    PlayType playType = PlayType::Play;
    std::string playEvent;
    std::vector<std::string> stopEvents;
    std::string bundle;  // Set on the root of a bundle.
    bool isRemote = false;
    std::vector<TreeNode> children;
};

std::string StoredNumber(float value);

}  // namespace game::synth
