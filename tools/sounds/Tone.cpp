#include "sounds/Tone.h"

#include <numbers>
#include <optional>

namespace game::synth {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;
constexpr float STEP = 1.0f / SAMPLE_RATE;

float Seconds(std::size_t frames) { return static_cast<float>(frames) * STEP; }

class Envelope {
public:
    Envelope(const Layer& l, float held) : m_layer(l), m_held(l.sustain > 0 ? held : ENDLESS) {}

    float At(float t) const {
        float level = 1, falling = t - m_layer.attack - m_layer.hold;
        if (t < m_layer.attack) level = 0.5f - 0.5f * std::cos(TURN / 2 * t / m_layer.attack);
        if (falling > 0) level = m_layer.sustain + (1 - m_layer.sustain) * Fall(falling, m_layer.decay);
        return t > m_held ? level * Fall(t - m_held, m_layer.release) : level;
    }

    float Length() const {
        return m_held < ENDLESS ? m_held + m_layer.release * 1.2f
                                : m_layer.attack + m_layer.hold + m_layer.decay * 1.2f;
    }

private:
    static float Fall(float t, float seconds) { return std::exp2(-10 * t / seconds); }

    const Layer& m_layer;
    float m_held;
};

// Waves with a jump are rounded at it, or high tones would ring with false ones.
float Rounded(float turn, float step) {
    if (turn < step) {
        float t = turn / step;
        return t + t - t * t - 1;
    }
    if (turn > 1 - step) {
        float t = (turn - 1) / step;
        return t * t + t + t + 1;
    }
    return 0;
}

// A string: a burst of noise that runs round and loses its high tones.
class String {
public:
    String(float hertz, Random& random) : m_length(SAMPLE_RATE / std::max(hertz, 30.0f) - 0.5f) {
        m_line.resize(static_cast<std::size_t>(m_length) + 2);
        float soft = 0, mean = 0;
        for (auto& s : m_line) mean += s = soft += 0.5f * (random.Range(-1.0f, 1.0f) - soft);
        for (auto& s : m_line) s = (s - mean / static_cast<float>(m_line.size())) * 2;
    }

    float Next() {
        auto size = m_line.size(), whole = static_cast<std::size_t>(m_length);
        float part = m_length - static_cast<float>(whole);
        float a = m_line[(m_at + size - whole) % size], b = m_line[(m_at + size - whole - 1) % size];
        float now = a + (b - a) * part;
        m_line[m_at] = 0.997f * 0.5f * (now + m_last);
        m_last = now;
        m_at = (m_at + 1) % size;
        return now;
    }

private:
    float m_length, m_last = 0;
    std::vector<float> m_line;
    std::size_t m_at = 0;
};

float Moved(const std::vector<float>& points, float share) {  // For the ear, pitches and cutoffs move evenly.
    if (points.size() == 1) return points[0];
    float place = std::clamp(share, 0.0f, 1.0f) * static_cast<float>(points.size() - 1);
    auto i = std::min(static_cast<std::size_t>(place), points.size() - 2);
    return points[i] * std::pow(points[i + 1] / points[i], place - static_cast<float>(i));
}

// One side of one note.
void PlaySide(const Layer& l, std::vector<float> pitches, const Envelope& envelope, float detune, Random random,
              std::vector<float>& out) {
    float slide = l.slide > 0 ? l.slide : envelope.Length();
    float turn = 0, turns = 0;
    std::optional<String> string;
    if (l.wave == Wave::Pluck) string.emplace(pitches[0] * detune, random);
    std::vector<StateFilter> filters(l.filters.size());
    for (std::size_t i = 0; i < out.size(); ++i) {
        float t = Seconds(i);
        if (i % 16 == 0)
            for (std::size_t f = 0; f < filters.size(); ++f)
                filters[f].Set(Moved({l.filters[f].from, l.filters[f].to}, t / slide), l.filters[f].resonance);
        float hertz = Moved(pitches, t / slide) * detune;
        if (l.vibrato.depth > 0) hertz *= std::exp2(l.vibrato.depth / 12 * std::sin(TURN * l.vibrato.hertz * t));
        float step = hertz * STEP, phase = turn, wave = 0;
        if (l.fm.depth > 0) {
            float decay = l.fm.decay > 0 ? std::exp2(-10 * t / l.fm.decay) : 1;
            phase += l.fm.depth / TURN * decay * std::sin(TURN * turns * l.fm.ratio);
            phase -= std::floor(phase);
        }
        switch (l.wave) {
            case Wave::Sine: wave = std::sin(TURN * phase); break;
            case Wave::Triangle: wave = 1 - 4 * std::fabs(std::fmod(phase + 0.25f, 1.0f) - 0.5f); break;
            case Wave::Saw: wave = 2 * phase - 1 - Rounded(phase, step); break;
            case Wave::Square:
                wave =
                    (phase < 0.5f ? 1.0f : -1.0f) + Rounded(phase, step) - Rounded(std::fmod(phase + 0.5f, 1.0f), step);
                break;
            case Wave::Noise: wave = random.Range(-1.0f, 1.0f); break;
            case Wave::Pluck: wave = string->Next(); break;
        }
        turn += step;
        turn -= std::floor(turn);
        turns += step;  // It goes on, so that a ratio need not be whole.
        if (l.drive > 0) wave = std::tanh(wave * (1 + l.drive)) / std::tanh(1 + l.drive);
        for (std::size_t f = 0; f < filters.size(); ++f) {
            auto passed = filters[f].Next(wave);
            auto kind = l.filters[f].kind;
            wave = kind == Layer::Filter::Low ? passed.low : kind == Layer::Filter::High ? passed.high : passed.band;
        }
        float level = envelope.At(t) * std::min(1.0f, Seconds(out.size() - i) / 0.004f);
        if (l.tremolo.depth > 0) level *= 1 - l.tremolo.depth * (0.5f - 0.5f * std::cos(TURN * l.tremolo.hertz * t));
        out[i] = wave * level;
    }
}
}  // namespace

void Play(const Layer& l, float note, float held, float strength, std::size_t start, Random& random, Samples& to) {
    Envelope envelope(l, held);
    auto length = static_cast<std::size_t>(ToFrames(envelope.Length()));
    for (std::size_t n = 0; n < l.notes.size(); ++n) {
        std::vector<float> pitches, left(length);
        for (auto& p : l.notes[n]) pitches.push_back(p.Of(note));
        Random first(random.Next()), second = l.wave == Wave::Noise && l.wide > 0 ? Random(random.Next()) : first;
        float detune = std::exp2(l.wide / 2400);
        PlaySide(l, pitches, envelope, 1 / detune, first, left);
        auto right = left;
        if (l.wide > 0) PlaySide(l, pitches, envelope, detune, second, right);
        Samples both(length);
        for (std::size_t i = 0; i < length; ++i) both[i] = {left[i], right[i]};
        auto at = start + static_cast<std::size_t>(ToFrames(l.at + l.every * static_cast<float>(n)));
        AddAt(to, at, both, l.level * strength, l.pan);
    }
}

void AddAt(Samples& to, std::size_t start, const Samples& what, float gain, float pan) {
    if (to.size() < start + what.size()) to.resize(start + what.size());
    float left = gain * std::min(1.0f, 1 - pan), right = gain * std::min(1.0f, 1 + pan);
    for (std::size_t i = 0; i < what.size(); ++i) to[start + i] += {what[i].left * left, what[i].right * right};
}

void Process(Samples& samples, FilterKind kind, const FilterValues& values) {
    auto dsp = Dsp::Make(kind);
    for (std::size_t i = 0; i < samples.size(); i += BLOCK)
        dsp->Process(Block(samples).subspan(i, std::min<std::size_t>(BLOCK, samples.size() - i)), values);
}

}  // namespace game::synth
