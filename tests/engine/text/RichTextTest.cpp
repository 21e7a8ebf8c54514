#include "engine/text/RichText.h"

#include "Support.h"
#include "engine/render/Painter.h"

namespace game {
namespace {

class RichTextTest : public GameTest {
protected:
    Ref<RichText> Make(const std::string& text, Vec2 box = {}) {
        auto label = Entity::Make("Label")->Add<RichText>();
        label->SetText(text);
        label->SetBox(box);
        return label;
    }
};

TEST_F(RichTextTest, First) {
    auto label = Make("Level <b>12</b>");
    for (auto& c : label->Characters()) printf("%c %d %f %f %f %zu\n", (char)c.code, c.visible, c.box.min.x, c.box.max.x, c.baseline, c.firstVertex);
    RunFrames(1);
}

}  // namespace
}  // namespace game
