#include "sounds/Measure.h"

#include <complex>
#include <numbers>

namespace game::synth {
namespace {

// The ear's curve of ITU-R BS.1770 at 48 kHz.
class EarFilter {
public:
    double Next(double x) { return m_low.Next(m_shelf.Next(x)); }

private:
    struct Biquad {
        double b0, b1, b2, a1, a2, z1 = 0, z2 = 0;

        double Next(double x) {
            double y = b0 * x + z1;
            z1 = b1 * x - a1 * y + z2;
            z2 = b2 * x - a2 * y;
            return y;
        }
    };

    Biquad m_shelf{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, 0.73248077421585};
    Biquad m_low{1, -2, 1, -1.99004745483398, 0.99007225036621};
};

using Spectrum = std::vector<std::complex<double>>;

void Transform(Spectrum& s) {  // It works in place. The size is a power of two.
    auto size = s.size();
    for (std::size_t i = 1, j = 0; i < size; ++i) {
        auto bit = size / 2;
        for (; j & bit; bit /= 2) j ^= bit;
        j ^= bit;
        if (i < j) std::swap(s[i], s[j]);
    }
    for (std::size_t part = 2; part <= size; part *= 2) {
        auto turn = std::polar(1.0, -2 * std::numbers::pi / static_cast<double>(part));
        for (std::size_t i = 0; i < size; i += part) {
            std::complex<double> w = 1;
            for (std::size_t k = 0; k < part / 2; ++k, w *= turn) {
                auto a = s[i + k], b = s[i + k + part / 2] * w;
                s[i + k] = a + b;
                s[i + k + part / 2] = a - b;
            }
        }
    }
}
}  // namespace

float Loudness(const Samples& samples, float window) {
    EarFilter left, right;
    std::vector<double> sum{0};  // The sum of the power up to each place.
    for (auto& s : samples) {
        double l = left.Next(s.left), r = right.Next(s.right);
        sum.push_back(sum.back() + l * l + r * r);
    }
    auto length = window > 0 ? static_cast<std::size_t>(ToFrames(window)) : samples.size();
    double loudest = 0;
    if (length >= samples.size())
        loudest = sum.back();
    else
        for (std::size_t i = length; i < sum.size(); i += 64) loudest = std::max(loudest, sum[i] - sum[i - length]);
    return static_cast<float>(-0.691 +
                              10 * std::log10(loudest / static_cast<double>(std::max<std::size_t>(length, 1)) + 1e-12));
}

Measures Measure(const Samples& samples) {
    Measures m;
    if (samples.empty()) return m;
    m.seconds = static_cast<float>(samples.size()) / SAMPLE_RATE;
    float peak = 0;
    double mean = 0;
    for (auto& s : samples) {
        peak = std::max(peak, s.Peak());
        mean += s.left + s.right;
    }
    m.peak = ToDecibels(peak);
    m.offset = static_cast<float>(mean / 2 / static_cast<double>(samples.size()));
    m.loudness = Loudness(samples, 0.2f);
    m.average = Loudness(samples, 0);
    auto small = samples;
    auto values = FilterValues::Defaults(FilterKind::HighPass);
    values[FilterValue::Cutoff] = 400;
    Process(small, FilterKind::HighPass, values);
    m.phone = Loudness(small, 0.2f) - m.loudness;
    for (std::size_t i = samples.size() - std::min<std::size_t>(96, samples.size()); i < samples.size(); ++i)
        m.end = std::max(m.end, samples[i].Peak());

    constexpr std::size_t HOP = 48;  // 1 ms
    double loudest = 0;
    for (std::size_t i = 0; i + HOP <= samples.size(); i += HOP) {
        double power = 0;
        for (std::size_t k = 0; k < HOP; ++k) power += samples[i + k].left * samples[i + k].left;
        if (power <= loudest) continue;
        loudest = power;
        m.attack = static_cast<float>(i) / SAMPLE_RATE;
    }

    constexpr std::size_t SIZE = 8192;
    std::vector<double> power(SIZE / 2);
    for (std::size_t start = 0; start == 0 || start + SIZE / 2 < samples.size(); start += SIZE / 2) {
        Spectrum s(SIZE);
        for (std::size_t i = 0; i < SIZE && start + i < samples.size(); ++i) {
            double place = std::numbers::pi * static_cast<double>(i) / SIZE;  // A sound is strongest at its beginning.
            double shape = start == 0 ? 0.5 + 0.5 * std::cos(place) : 0.5 - 0.5 * std::cos(2 * place);
            s[i] = (samples[start + i].left + samples[start + i].right) / 2 * shape;
        }
        Transform(s);
        for (std::size_t i = 1; i < SIZE / 2; ++i) power[i] += std::norm(s[i]);
    }
    double all = 0, below = 0, high = 0;
    std::size_t strongest = 1;
    auto hertz = [](std::size_t i) { return static_cast<float>(i) * SAMPLE_RATE / SIZE; };
    for (std::size_t i = 1; i < SIZE / 2; ++i) {
        all += power[i];
        if (hertz(i) >= 5000) high += power[i];
        if (power[i] > power[strongest]) strongest = i;
    }
    for (std::size_t i = 1; i < SIZE / 2 && below < all / 2; ++i) {
        below += power[i];
        m.brightness = hertz(i);
    }
    m.shrill = static_cast<float>(high / (all + 1e-30));
    m.pitch = hertz(strongest);
    return m;
}

}  // namespace game::synth
