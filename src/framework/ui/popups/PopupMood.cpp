/*
 * Dresses a popup by mood: the first look listed for the mood gives the sprites of the frame and
 * ribbon and the edge colour of the title. Waking applies the authored mood, and a later SetMood
 * puts another look over it.
 */
#include "framework/ui/popups/PopupMood.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "framework/ui/popups/Popup.h"

namespace game::ui {

void PopupMood::Describe(Fields& f) { f("mood", m_mood)("looks", m_looks)("ribbon", m_ribbon)("title", m_title); }

void PopupMood::OnAwake() { SetMood(m_mood); }

void PopupMood::SetMood(Mood mood) {
    auto look = std::ranges::find(m_looks, mood, &Look::Mood);
    if (look == m_looks.end()) return;
    Find<Image>()->SetSprite(look->Frame);
    m_ribbon->SetSprite(look->Ribbon);
    m_title->SetOutline(m_title->Outline(), look->TitleEdge);
    if (!look->Behind) return;
    // The extra object becomes a sibling of the panel, not its child, so it does not follow the
    // panel's own animation and needs its own leaving clip below.
    auto behind = Instantiate(look->Behind, Owner()->Parent());
    behind->SetFirstSibling();
    if (auto popup = Owner()->FindInParents<Popup>())
        popup->RaiseDisappeared().Add([clips = behind->Find<ClipPlayer>()] { clips->Play("Leave"); });
}

COMPONENT(PopupMood);

}  // namespace game::ui
