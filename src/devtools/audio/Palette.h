// Palette: the colours of the audio debugger.
#pragma once
#include "audio/log/LogLevel.h"
#include "engine/core/Math.h"

namespace game::audio {

// A value added here works without a table entry, because the lookups in Palette.cpp fall back to
// the neutral colours.
ENUM(Highlight, Neutral, Warning, Error, Important, Active, Inactive)
ENUM(AudioClipLoadType, DecompressOnLoad, CompressedInMemory, Streaming)

struct WaveformColors {
    // GetWaveformColors fills these by position. Reordering them would swap colours without an
    // error, since they share one type.
    Color TextColor, PlaybackMarkerColor, WaveformColor, BackgroundColor;
};

struct Palette {
    static constexpr Color NeutralBackGroundColor{0.2f, 0.2f, 0.2f, 1}, NeutralTextColor{0.8f, 0.8f, 0.8f, 1};
    static constexpr Color NeutralSymbolColor{0.7f, 0.7f, 0.7f, 1};
    // Tints are averaged with the base colour rather than replacing it, so a warning can still be
    // told from an error on a muted node.
    static constexpr Color MutedBackGroundTint{0.1f, 0.1f, 0.1f, 1}, SoloedBackGroundTint{0.3f, 0.5f, 0.3f, 1};
    // The solo tint exceeds 1 so that averaging can brighten: neutral text at 0.8 gets a red of
    // (0.8 + 1.6) / 2 = 1.2.
    static constexpr Color MutedTextTint{0.1f, 0.1f, 0.3f, 1}, SoloedTextTint{1.6f, 1.2f, 0.9f, 1};
    static constexpr Color ErrorTextColor{0.9f, 0.3f, 0.3f, 1}, WarningTextColor{0.9f, 0.8f, 0.4f, 1};
    static constexpr Color InfoTextColor{0.8f, 0.8f, 0.8f, 1}, DebugTextColor{0.6f, 0.6f, 0.6f, 1};
    static constexpr Color White{1, 1, 1, 1}, Black{0, 0, 0, 1}, Grey{0.5f, 0.5f, 0.5f, 1}, Red{1, 0, 0, 1};
    static constexpr Color Yellow{1, 0.92156863f, 0.015686275f, 1};

    // A muted node looks muted even when it is also soloed.
    static Color GetTextColor(Highlight highlight, bool muted = false, bool soloed = false);
    static Color GetBackgroundColor(Highlight highlight, bool muted = false, bool soloed = false);
    // Text colour first, background second.
    static std::pair<Color, Color> GetTextColors(Highlight highlight, bool muted = false, bool soloed = false);
    static Color GetSymbolColor(bool playbackActive, bool muted, bool soloed);
    static Color GetLogLevelTextColor(LogLevel level);
    static WaveformColors GetWaveformColors(AudioClipLoadType loadType);
};

}  // namespace game::audio
