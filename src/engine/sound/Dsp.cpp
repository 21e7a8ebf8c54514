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
        Tune(v[FilterValue::Decay], v[FilterValue::HighDecay]);
        int before = std::max(1, ToFrames(v[FilterValue::Delay]));
        for (auto& s : block) {
            m_before.Write(s);
            Stereo in = m_before.Read(before);
            for (auto& d : m_diffusers) in = d.Next(in);
            Stereo wet;
            float sum = 0, heard[LINES];
            for (std::size_t i = 0; i < LINES; ++i) {
                auto& line = m_lines[i];
                float out = line.frames[line.at] * line.gain;
                line.low += (out - line.low) * line.bright;
                heard[i] = line.low;
                sum += line.low;
                (i & 1 ? wet.right : wet.left) += i & 2 ? -line.low : line.low;
            }
            for (std::size_t i = 0; i < LINES; ++i) {
                auto& line = m_lines[i];
                line.frames[line.at] = (i & 1 ? in.right : in.left) + heard[i] - sum * (2.0f / LINES);
                if (++line.at == line.frames.size()) line.at = 0;
            }
            s = s * v[FilterValue::Dry] + wet * (0.5f * v[FilterValue::Wet]);
        }
    }

    int Memory() const override { return SAMPLE_RATE / 4 + m_before.Longest(); }

private:
    static constexpr std::size_t LINES = 8;

    struct Line {
        std::vector<float> frames;
        std::size_t at = 0;
        float gain = 0, bright = 1, low = 0;
    };

    struct Diffuser {  // smears a click into a murmur and leaves the colour as it is
        DelayLine line;

        Stereo Next(Stereo in) {
            Stereo late = line.Read(line.Longest());
            in += late * -0.6f;
            line.Write(in);
            return late + in * 0.6f;
        }
    };

    void Tune(float decay, float highDecay) {
        if (decay == m_decay && highDecay == m_highDecay) return;
        m_decay = decay;
        m_highDecay = highDecay;
        for (auto& line : m_lines) {
            float seconds = static_cast<float>(line.frames.size()) / SAMPLE_RATE;
            line.gain = ToGain(-60 * seconds / std::max(decay, 0.05f));
            float high = ToGain(-60 * seconds / std::max(decay * highDecay, 0.02f)) / line.gain;
            line.bright = std::clamp(2 * high / (1 + high), 0.02f, 1.0f);
        }
    }

    static Line Of(std::size_t frames) { return {std::vector<float>(frames)}; }

    Line m_lines[LINES] = {Of(1423), Of(1567), Of(1783), Of(1987), Of(2239), Of(2467), Of(2749), Of(3001)};
    Diffuser m_diffusers[3] = {{DelayLine(149)}, {DelayLine(223)}, {DelayLine(337)}};
    DelayLine m_before{SAMPLE_RATE / 2};
    float m_decay = 0, m_highDecay = 0;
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
            for (int i = 0; i < 3; ++i) {  // each a quarter turn behind the one before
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
