// Variants of the button.
#pragma once
#include "engine/ui/Button.h"

namespace game::ui {

// Lists the graphics that the MultiImageButton on its object tints.
class MultiImageTargetGraphics : public Component {
public:
    void Describe(Fields& f) override { f("m_targetGraphics", m_targetGraphics); }

    const std::vector<Ref<Graphic>>& GetTargetGraphics() const { return m_targetGraphics; }

    void SetTargetGraphic(const Ref<Graphic>& graphic) { m_targetGraphics = {graphic}; }

    void AddTargetGraphic(const Ref<Graphic>& graphic) { m_targetGraphics.push_back(graphic); }

private:
    std::vector<Ref<Graphic>> m_targetGraphics;
};

// Shows its state only by tinting several graphics at once.
class MultiImageButton : public Button {
public:
    void SetTargetGraphic(const Ref<Graphic>& graphic);

protected:
    void ShowState(ControlState state, bool instant) override;
};

// A button with a notification dot. The kit has it as ui/kit/BlipButton.
class ButtonWithBlip : public Button {
public:
    void Describe(Fields& f) override;
    void SetBlipVisible(bool visible);

    // Any thread may call this. The change happens later, on the main thread.
    void SetBlipVisibleOnMainThread(bool visible);

private:
    Ref<Image> m_blip;
    const std::shared_ptr<ButtonWithBlip*> m_self =
        std::make_shared<ButtonWithBlip*>(this);  // A Ref cannot cross threads.
};

}  // namespace game::ui
