/*
 * Times text in four states: never drawn, laid out anew, drawn again unchanged, and a label whose
 * number changes each round. They all draw to Nowhere, which drops the triangles, so no graphics
 * work is in the figures. The two middle ones draw the page once before the clock starts, which
 * leaves just the repeated work in the loop.
 */
#include "Compare.h"
#include "engine/render/Painter.h"
#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"

using namespace game;

namespace {

struct Nowhere : Painter {
    void Triangles(const Ref<Texture>&, std::span<const Vertex>, std::span<const uint16_t>, const Material*,
                   const MaterialValues*) override {}

    float PixelSize() const override { return 1; }
};

std::vector<Ref<RichText>> Page() {  // 15 languages and a title
    StaticReset::RunAll();
    auto page = Instantiate(Assets::Get<Entity>("samples/Languages"));
    return page->FindAllInChildren<RichText>();
}

void Draw(const std::vector<Ref<RichText>>& labels) {
    Nowhere nowhere;
    for (auto& label : labels) label->Draw(nowhere);
}

void FirstPage(benchmark::State& s) {
    for (auto _ : s) {
        s.PauseTiming();
        // Page resets the static state and makes new labels, so no round profits from what the one
        // before has loaded.
        auto labels = Page();
        s.ResumeTiming();
        Draw(labels);
    }
}

const Compare s_first("text: a page in 15 languages, fonts unread", &FirstPage);

void NewLayout(benchmark::State& s) {
    auto labels = Page();
    Draw(labels);
    for (auto _ : s) {
        // Without this the loop would be the same as in DrawnAgain.
        for (auto& label : labels) label->Refresh();
        Draw(labels);
    }
}

const Compare s_layout("text: the page laid out anew", &NewLayout);

void DrawnAgain(benchmark::State& s) {
    auto labels = Page();
    Draw(labels);
    for (auto _ : s) Draw(labels);
}

const Compare s_again("text: the page drawn again", &DrawnAgain);

void Counter(benchmark::State& s) {
    StaticReset::RunAll();
    Nowhere nowhere;
    auto label = Entity::Make("Coins")->Add<RichText>();
    int coins = 0;
    for (auto _ : s) {
        // Counts from 1 to 999 and then on from 0, so the text differs from the last one in each
        // round.
        label->SetText(std::to_string(++coins % 1000));
        label->Draw(nowhere);
    }
}

const Compare s_counter("text: a counter's next number", &Counter);

}  // namespace
