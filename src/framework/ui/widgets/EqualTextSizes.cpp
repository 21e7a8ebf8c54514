// EqualTextSizes gives several labels the same text size: the largest at which all their texts fit.
#include <algorithm>

#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"

namespace game::ui {
namespace {

class EqualTextSizes : public Component {
public:
    void Describe(Fields& f) override { f("m_labels", m_labels); }

    // Code may set the texts until the first frame is drawn.
    void OnLateFrame() override {
        if (m_labels.empty()) return;
        float size = std::ranges::min(m_labels, {}, &RichText::ShownSize)->ShownSize();
        for (auto& label : m_labels) label->SetSize(size);
        m_labels.clear();
    }

private:
    std::vector<Ref<RichText>> m_labels;
};

COMPONENT(EqualTextSizes);

}  // namespace
}  // namespace game::ui
