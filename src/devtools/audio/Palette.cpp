/*
 * Picks the debugger's colours in two steps: a table lookup by highlight, log level or load type
 * with a fallback for missing keys, then for nodes a blend with the tint for muted or soloed. The
 * tables are built from the constants of Palette, and no state changes after that.
 */
#include "devtools/audio/Palette.h"

#include "engine/core/Game.h"

namespace game::audio {
namespace {

// Neutral has no entry, so Lookup falls back to NeutralTextColor.
const std::map<Highlight, Color> TEXT_COLORS = {
    {Highlight::Warning, Palette::WarningTextColor},
    {Highlight::Error, Palette::ErrorTextColor},
    {Highlight::Important, Palette::White},
    {Highlight::Active, Palette::White},
    {Highlight::Inactive, Palette::Grey},
};

// Active and Neutral have no entry and share the neutral background; an active node differs from a
// neutral one in its text colour alone.
const std::map<Highlight, Color> BACKGROUND_COLORS = {
    {Highlight::Warning, {0.3f, 0.25f, 0.1f, 1}},
    {Highlight::Error, {0.4f, 0.2f, 0.1f, 1}},
    {Highlight::Inactive, {0.3f, 0.3f, 0.3f, 1}},
    {Highlight::Important, Palette::Black},
};

const std::map<LogLevel, Color> LOG_LEVEL_COLORS = {
    {LogLevel::Debug, Palette::DebugTextColor},
    {LogLevel::Warning, Palette::WarningTextColor},
    {LogLevel::Error, Palette::ErrorTextColor},
};

const std::map<AudioClipLoadType, Color> WAVEFORM_BACKGROUNDS = {
    {AudioClipLoadType::DecompressOnLoad, {0.3f, 0.05f, 0, 1}},
    {AudioClipLoadType::CompressedInMemory, {0, 0.05f, 0.3f, 1}},
    {AudioClipLoadType::Streaming, {0.1f, 0.25f, 0, 1}},
};

// Uses find rather than operator[], which would not compile on a const map, and leaves the missing
// key to the caller's fallback.
template <class K> Color Lookup(const std::map<K, Color>& table, K key, Color otherwise) {
    auto found = table.find(key);
    return found == table.end() ? otherwise : found->second;
}

// Averages the alpha too, so two opaque colours give an opaque one. The error background {0.4,
// 0.2, 0.1} with the muted tint {0.1, 0.1, 0.1} becomes {0.25, 0.15, 0.1}.
Color Average(Color a, Color b) { return {(a.r + b.r) / 2, (a.g + b.g) / 2, (a.b + b.b) / 2, (a.a + b.a) / 2}; }

}  // namespace

Color Palette::GetTextColor(Highlight highlight, bool muted, bool soloed) {
    Color color = Lookup(TEXT_COLORS, highlight, NeutralTextColor);
    return muted ? Average(color, MutedTextTint) : soloed ? Average(color, SoloedTextTint) : color;
}

Color Palette::GetBackgroundColor(Highlight highlight, bool muted, bool soloed) {
    Color color = Lookup(BACKGROUND_COLORS, highlight, NeutralBackGroundColor);
    return muted ? Average(color, MutedBackGroundTint) : soloed ? Average(color, SoloedBackGroundTint) : color;
}

std::pair<Color, Color> Palette::GetTextColors(Highlight highlight, bool muted, bool soloed) {
    return {GetTextColor(highlight, muted, soloed), GetBackgroundColor(highlight, muted, soloed)};
}

Color Palette::GetSymbolColor(bool playbackActive, bool muted, bool soloed) {
    // Soloed returns before muted is looked at, and its two colours are used as they are, without
    // a tint.
    if (soloed) return playbackActive ? Color{1, 0.9f, 0.2f, 1} : Color{1, 0.6f, 0.4f, 1};
    Color color = playbackActive ? Color{1, 1, 0.4f, 1} : NeutralSymbolColor;
    return muted ? Average(color, MutedTextTint) : color;
}

// Levels without an entry in the table are shown in the colour for information.
Color Palette::GetLogLevelTextColor(LogLevel level) { return Lookup(LOG_LEVEL_COLORS, level, InfoTextColor); }

WaveformColors Palette::GetWaveformColors(AudioClipLoadType loadType) {
    auto background = WAVEFORM_BACKGROUNDS.find(loadType);
    // An unlisted load type gets white on black, so the waveform stays visible against its
    // background.
    if (background == WAVEFORM_BACKGROUNDS.end()) return {White, White, White, Black};
    return {Yellow, White, {0.8f, 0.6f, 0.1f, 1}, background->second};
}

}  // namespace game::audio
