/*
 * Takes a gift out of its place, shows it at full size on a stand, and later sends it back.
 * Present records the parent and scale that Release animates back to, and both work on a single
 * remembered gift, so each gift must be released before the next is presented. For larger currency
 * amounts a routine counts the label up in the meantime.
 */
#include "meta/shell/rewards/GiftSpotlight.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Tween.h"
#include "foundation/records/RewardItem.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/inventory/ItemRow.h"

namespace game::shell {

void GiftSpotlight::Describe(Fields& f) { STORED(m_stand, m_name, m_light); }

void GiftSpotlight::Present(const Ref<Entity>& gift, const records::IRewardItem& item) {
    constexpr int FEWEST_TO_COUNT = 5;
    m_gift = gift;
    m_place = gift->Parent();
    m_scale = gift->LocalScale();
    gift->SetParent(m_stand, Keep::Local);
    gift->SetLocalPosition({0, 0});
    gift->SetLocalScale({1, 1});
    auto* row = inventory::ItemRow::Find(ToString(item.ItemType()), item.ItemID());
    m_name->SetText(row ? row->name : "");
    m_light->Play("Show");
    auto label = gift->FindDeep("Label");
    m_amount = label ? label->Find<RichText>() : nullptr;
    if (!m_amount || item.ItemType() != records::ItemType::Currency || item.Amount() < FEWEST_TO_COUNT) return;
    m_amountText = m_amount->Text();
    StartRoutine(CountUp(m_amount, item.Amount()));
}

Routine GiftSpotlight::CountUp(Ref<RichText> label, int amount) {
    constexpr float SECONDS = 0.55f;
    constexpr int TICKS = 6;
    int ticks = 0;
    for (float time = 0; time < SECONDS; time += Time::Delta()) {
        // An amount of 20 reads 10 at 0.275 s, halfway through.
        label->SetText(std::to_string(ToInt(static_cast<float>(amount) * time / SECONDS)));
        // A sound falls due every 0.55 / 6 s, about 0.092 s, starting with the first frame. The
        // count rises only when one is due, so a frame plays one at most.
        if (time * TICKS >= static_cast<float>(ticks) * SECONDS && ticks++ < TICKS)
            audio::Core::PostEvent("ui/ui_item_gain_coin");
        co_await Frames(1);
        if (!label) co_return;
    }
    label->SetText(m_amountText);
}

void GiftSpotlight::Release(bool atOnce) {
    constexpr float SECONDS = 0.35f;
    // CountUp must stop first, or it could overwrite the label text restored below.
    StopAllRoutines();
    auto gift = std::exchange(m_gift, nullptr);
    if (!gift || !m_place) return;
    if (m_amount && !m_amountText.empty()) m_amount->SetText(m_amountText);
    m_amountText.clear();
    m_light->Play("Hide");
    gift->SetParent(m_place, Keep::World);
    LocalMoveTo(gift, {0, 0}, atOnce ? 0 : SECONDS)->SetEase(Ease::InOutQuad);
    ScaleTo(gift, m_scale, atOnce ? 0 : SECONDS)->SetEase(Ease::OutBack);
}

COMPONENT(GiftSpotlight);

}  // namespace game::shell
