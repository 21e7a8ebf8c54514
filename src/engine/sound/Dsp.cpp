#include "engine/sound/Dsp.h"

#include <numbers>

namespace game {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

FilterValues FilterValues::Defaults(FilterKind kind) {
    using enum FilterValue;
    FilterValues v{};
    v[Dry] = 1;
    v[Wet] = 0.5f;
    switch (kind) {
        case FilterKind::LowPass:
        case FilterKind::HighPass:
            v[Cutoff] = 5000;
            v[Resonance] = 0.7f;
            break;
        case FilterKind::Echo:
            v[Delay] = 0.5f;
            v[Decay] = 0.5f;
            break;
        case FilterKind::Reverb:
            v[Delay] = 0.01f;
            v[Decay] = 1;
            v[HighDecay] = 0.5f;
            v[HighGain] = v[LowGain] = v[Diffusion] = v[Density] = 1;
            v[HighReference] = 5000;
            v[LowReference] = 250;
            break;
        case FilterKind::Chorus:
            v[Delay] = 0.04f;
            v[Rate] = 0.8f;
            v[Depth] = 0.03f;
            v[Dry] = v[Wet2] = v[Wet3] = 0.5f;
            break;
        case FilterKind::Distortion: v[Level] = 0.5f; break;
    }
    return v;
}

void StateFilter::Set(float cutoff, float resonance) {
    float g = std::tan(TURN / 2 * std::clamp(cutoff, 10.0f, 0.45f * SAMPLE_RATE) / SAMPLE_RATE);
    m_k = 1 / std::clamp(resonance, 0.3f, 20.0f);
    m_a1 = 1 / (1 + g * (g + m_k));
    m_a2 = g * m_a1;
    m_a3 = g * m_a2;
}

namespace {

template <FilterKind KIND> class Pass : public Dsp {
public:
    void Process(Block block, const FilterValues& v) override {
        for (auto& side : m_sides) side.Set(v[FilterValue::Cutoff], v[FilterValue::Resonance]);
        for (auto& s : block) {
            auto left = m_sides[0].Next(s.left), right = m_sides[1].Next(s.right);
            s = KIND == FilterKind::LowPass ? Stereo{left.low, right.low} : Stereo{left.high, right.high};
        }
    }

private:
    StateFilter m_sides[2];
};

class Echo : public Dsp {
public:
    void Process(Block block, const FilterValues& v) override {
        int delay = std::clamp(ToFrames(v[FilterValue::Delay]), 1, m_line.Longest());
        if (!m_delay) m_delay = delay;
        float fade = 0, step = 1 / static_cast<float>(block.size()),
              decay = std::clamp(v[FilterValue::Decay], 0.0f, 1.0f);
        for (auto& s : block) {
            Stereo echo = m_line.Read(m_delay);
            if (delay != m_delay) echo += (m_line.Read(delay) - echo) * (fade += step);
            m_line.Write(s + echo * decay);
            s = s * v[FilterValue::Dry] + echo * v[FilterValue::Wet];
        }
        m_delay = delay;
    }

    int Memory() const override { return m_delay + BLOCK; }

private:
    DelayLine m_line{5 * SAMPLE_RATE};
    int m_delay = 0;
};

// Eight delay lines that feed each other. Their lengths share no factor, so that no tone stands out.
class Reverb : public Dsp {
public:
    void Process(Block block, const FilterValues& v) override {
        using enum FilterValue;
        Tune(v[Decay], v[HighDecay], v[Density]);
        m_lowShelf.Set(v[LowReference]);
        m_highShelf.Set(v[HighReference]);
        int before = std::max(1, ToFrames(v[Delay])), firstReflection = std::max(1, ToFrames(v[ReflectionsDelay]));
        float smear = 0.6f * std::clamp(v[Diffusion], 0.0f, 1.0f);
        bool hasShelves = v[LowGain] != 1 || v[HighGain] != 1;
        for (auto& s : block) {
            m_before.Write(hasShelves ? Shelved(s, v[LowGain], v[HighGain]) : s);
            Stereo in = m_before.Read(before);
            for (auto& d : m_diffusers) in = d.Next(in, smear);
            s = s * v[Dry] + Late(in) * (0.5f * v[Wet]);
            if (v[Reflections] > 0) s += Early(firstReflection) * v[Reflections];
        }
    }

    int Memory() const override { return SAMPLE_RATE / 4 + m_before.Longest(); }

private:
    static constexpr std::size_t LINES = 8;

    struct Line {
        std::vector<float> frames;
        std::size_t at = 0, length = 1;
        float gain = 0, bright = 1, low = 0;
    };

    struct Diffuser {  // It smears a click into a murmur and keeps the colour.
        DelayLine line;

        Stereo Next(Stereo in, float smear) {
            Stereo late = line.Read(line.Longest());
            in += late * -smear;
            line.Write(in);
            return late + in * smear;
        }
    };

    struct OnePoleLowPass {
        Stereo low;
        float speed = 1;

        void Set(float cutoff) { speed = 1 - std::exp(-TURN * std::max(cutoff, 10.0f) / SAMPLE_RATE); }

        Stereo Next(Stereo in) { return low += (in - low) * speed; }
    };

    Stereo Shelved(Stereo in, float lowGain, float highGain) {
        in += m_lowShelf.Next(in) * (lowGain - 1);
        Stereo belowReference = m_highShelf.Next(in);
        return belowReference + (in - belowReference) * highGain;
    }

    Stereo Early(int first) const {  // The sound comes back from three walls on each side.
        constexpr int LEFT[] = {0, 521, 1097}, RIGHT[] = {173, 761, 1301};
        Stereo sum;
        for (std::size_t i = 0; i < std::size(LEFT); ++i)
            sum += Stereo{m_before.Read(first + LEFT[i]).left, m_before.Read(first + RIGHT[i]).right} *
                   (0.7f - 0.15f * static_cast<float>(i));
        return sum;
    }

    Stereo Late(Stereo in) {
        Stereo wet;
        float sum = 0;
        for (std::size_t i = 0; i < LINES; ++i) {
            auto& line = m_lines[i];
            line.low += (line.frames[line.at] * line.gain - line.low) * line.bright;
            sum += line.low;
            (i & 1 ? wet.right : wet.left) += i & 2 ? -line.low : line.low;
        }
        for (std::size_t i = 0; i < LINES; ++i) {
            auto& line = m_lines[i];
            line.frames[line.at] = (i & 1 ? in.right : in.left) + line.low - sum * (2.0f / LINES);
            if (++line.at >= line.length) line.at = 0;
        }
        return wet;
    }

    void Tune(float decay, float highDecay, float density) {
        if (decay == m_decay && highDecay == m_highDecay && density == m_density) return;
        m_decay = decay;
        m_highDecay = highDecay;
        m_density = density;
        float usedShare = 0.25f + 0.75f * std::clamp(density, 0.0f, 1.0f);  // Shorter lines have fewer modes.
        for (auto& line : m_lines) {
            line.length = static_cast<std::size_t>(usedShare * static_cast<float>(line.frames.size()));
            float seconds = static_cast<float>(line.length) / SAMPLE_RATE;
            line.gain = ToGain(-60 * seconds / std::max(decay, 0.05f));
            float high = ToGain(-60 * seconds / std::max(decay * highDecay, 0.02f)) / line.gain;
            line.bright = std::clamp(2 * high / (1 + high), 0.02f, 1.0f);
        }
    }

    static Line Of(std::size_t frames) { return {std::vector<float>(frames)}; }

    Line m_lines[LINES] = {Of(1423), Of(1567), Of(1783), Of(1987), Of(2239), Of(2467), Of(2749), Of(3001)};
    Diffuser m_diffusers[3] = {{DelayLine(149)}, {DelayLine(223)}, {DelayLine(337)}};
    DelayLine m_before{SAMPLE_RATE / 2};
    OnePoleLowPass m_lowShelf, m_highShelf;
    float m_decay = -1, m_highDecay = 0, m_density = 0;
};

class Chorus : public Dsp {
public:
    void Process(Block block, const FilterValues& v) override {
        float delay = std::clamp(v[FilterValue::Delay], 0.001f, 0.1f) * SAMPLE_RATE;
        float depth = std::clamp(v[FilterValue::Depth], 0.0f, 1.0f) * (delay - 1);
        const float wet[] = {v[FilterValue::Wet], v[FilterValue::Wet2], v[FilterValue::Wet3]};
        for (auto& s : block) {
            m_line.Write(s);
            m_turn += v[FilterValue::Rate] / SAMPLE_RATE;
            m_turn -= std::floor(m_turn);
            Stereo out = s * v[FilterValue::Dry];
            for (int i = 0; i < 3; ++i) {  // Each is a quarter turn behind the last one.
                float turn = (m_turn - 0.25f * static_cast<float>(i)) * TURN;
                out.left += wet[i] * m_line.Read(delay + depth * std::sin(turn)).left;
                out.right += wet[i] * m_line.Read(delay + depth * std::cos(turn)).right;
            }
            s = out;
        }
    }

    int Memory() const override { return m_line.Longest(); }

private:
    DelayLine m_line{SAMPLE_RATE / 5 + 2};
    float m_turn = 0;
};

class Distortion : public Dsp {
public:
    void Process(Block block, const FilterValues& v) override {
        float level = std::clamp(v[FilterValue::Level], 0.0f, 0.99f), hard = 2 * level / (1 - level);
        auto bend = [&](float x) { return (1 + hard) * x / (1 + hard * std::fabs(x)); };
        for (auto& s : block) s = {bend(s.left), bend(s.right)};
    }
};
}  // namespace

std::unique_ptr<Dsp> Dsp::Make(FilterKind kind) {
    switch (kind) {
        case FilterKind::LowPass: return std::make_unique<Pass<FilterKind::LowPass>>();
        case FilterKind::HighPass: return std::make_unique<Pass<FilterKind::HighPass>>();
        case FilterKind::Echo: return std::make_unique<Echo>();
        case FilterKind::Reverb: return std::make_unique<Reverb>();
        case FilterKind::Chorus: return std::make_unique<Chorus>();
        case FilterKind::Distortion: return std::make_unique<Distortion>();
    }
    return nullptr;
}

void Limiter::Process(Block block) {
    float peak = 0;
    for (auto& s : block) peak = std::max(peak, s.Peak());
    float needed = peak > CEILING ? CEILING / peak : 1;
    // Between two blocks stands a gain that suits both, so the line from one such place to the next suits all between.
    float end = std::min({needed, m_needed, m_gain + 0.008f}), gain = m_gain;
    float step = (end - gain) / static_cast<float>(block.size());
    for (std::size_t i = 0; i < block.size(); ++i) {
        std::swap(block[i], m_waiting[i]);
        block[i] *= gain += step;
    }
    m_gain = end;
    m_needed = needed;
}

}  // namespace game
