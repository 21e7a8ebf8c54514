#include "Compare.h"
#include "engine/render/Camera.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Frame.h"
#include "engine/text/RichText.h"
#include "engine/ui/Canvas.h"
#include "framework/ui/scrolling/DynamicScrollRect.h"

using namespace game;
using Position = ui::DynamicScrollRect::Position;

namespace {

struct Player : Object {
    explicit Player(int rank) : rank(rank) {}

    int rank;
};

// A list of the kit's rows that scrolls from end to end and back. One iteration is one frame, without drawing.
void ScrollList(benchmark::State& s, int count) {
    constexpr float STEP = 40;
    StaticReset::RunAll();
    Entity::Make("Camera")->Add<Camera>();
    auto canvas = Entity::Make("Canvas")->Add<Canvas>()->Owner();
    auto list = Instantiate(Assets::Get<ui::DynamicScrollRect>("ui/kit/MessageList"), canvas);
    auto rowTemplate = Assets::Get<Entity>("ui/kit/Row");
    std::vector<Ref<Player>> players;
    for (int rank = 0; rank < count; ++rank) players.push_back(New<Player>(rank));

    float direction = 1;
    list->RequestMessageCallback = [&](const Ref<Object>& neighbour, Position side) {
        int rank = neighbour ? neighbour.As<Player>()->rank + (side == Position::Top ? -1 : 1) : 0;
        if (rank < 0 || rank >= count) {
            direction = rank < 0 ? -1 : 1;
            return false;
        }
        auto row = Instantiate(rowTemplate, canvas);
        row->FindChild("Name")->Find<RichText>()->SetText("Player " + std::to_string(10000 + rank));
        list->AddMessage(row, players[static_cast<std::size_t>(rank)], side);
        return true;
    };
    auto scroll = [&](float by) {
        list->MoveUp(direction * by);
        list->OnScroll();
        Frame::Run(1.0 / 60);
    };

    // The measurement starts in the middle, when half of all rows have passed through the view.
    for (float left = static_cast<float>(count) * 60; left > 0; left -= 600) scroll(600);
    for (auto _ : s) scroll(STEP);
    StaticReset::RunAll();
}

const Compare s_list(
    "a scrolling frame of a list of 10,000 rows", [](benchmark::State& s) { ScrollList(s, 10000); },
    "a list of 30 rows", [](benchmark::State& s) { ScrollList(s, 30); });

}  // namespace
