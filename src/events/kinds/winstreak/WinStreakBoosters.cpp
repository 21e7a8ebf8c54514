/*
 * Turns lists of boosters into small tokens with an icon and a label. The spawn strategies only
 * compute models and create nothing on screen, while WinStreakBoosterControl::Create makes one
 * control from a template for one model. The control then picks its icon and label when the model
 * arrives, with the help of the event manager's templates.
 */
#include "events/kinds/winstreak/WinStreakBoosters.h"

#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "events/kinds/winstreak/WinStreakRefreshedEventManager.h"
#include "framework/data/StoredFields.h"
#include "shared/assets/EventExtensions.h"
#include "shared/contracts/IBoosters.h"
#include "shared/skins/EventTemplates.h"

namespace game::events::winstreak {

using assets::EventFrameworkExtensions;
using records::BoosterType;

Ref<WinStreakBoosterControl> WinStreakBoosterControl::Create(const Ref<Entity>& tokenTemplate,
                                                             const Ref<Entity>& parent,
                                                             const BoosterControlModel& model) {
    if (!tokenTemplate) return nullptr;
    // The template must contain a WinStreakBoosterControl, because the result is used at once.
    auto control = Instantiate(tokenTemplate, parent)->Find<WinStreakBoosterControl>();
    // The control gets a model of its own, so the caller may pass a temporary.
    control->SetModel(New<BoosterControlModel>(model));
    return control;
}

void WinStreakBoosterControl::Describe(Fields& f) { STORED(m_boosterIcon, m_boosterCount, m_counterHolder); }

void WinStreakBoosterControl::OnModelUpdate(const Ref<BoosterControlModel>& model) {
    // A token makes sense only while the manager has a refreshed event, so a missing one stops the
    // setup.
    if (!m_winStreakEventManager->WinStreakEventRefreshed()) throw Error("WinStreakEventRefreshed is null");
    SetupImage(model->BoosterType);
    SetupBoosterCount(model->BoosterCountText);
}

void WinStreakBoosterControl::SetupImage(BoosterType boosterType) {
    // The model's sprite comes first, then the icon that the templates list for this type. In the
    // regular event a Gusk icon from the skin handler replaces either of them.
    auto sprite = Model()->OverlaySprite;
    if (auto templates = m_winStreakEventManager->Templates(); templates && !sprite) {
        auto icon = std::ranges::find(templates->BoosterIcons, boosterType, &skins::BoosterIconConfig::BoosterType);
        if (icon != templates->BoosterIcons.end()) sprite = icon->Icon;
    }
    // The image keeps what it had, and the skin handler is not asked either.
    if (!sprite) return;
    bool isRegular = m_winStreakEventManager->GetWinStreakType() == contracts::WinStreakType::WinStreakRefreshed;
    auto current =
        isRegular && boosterType == BoosterType::Gusk ? m_boosterSkinHandler->GetBoosterIcon(boosterType) : nullptr;
    m_boosterIcon->SetSprite(current ? current : sprite);
}

void WinStreakBoosterControl::SetupBoosterCount(const std::string& count) {
    // The holder and the label are hidden separately, since a template may have just one of them.
    if (m_counterHolder) m_counterHolder->SetActive(!count.empty());
    if (!m_boosterCount) return;
    m_boosterCount->Owner()->SetActive(!count.empty());
    m_boosterCount->SetText(count);
}

std::vector<BoosterControlModel> DefaultBoosterSpawnStrategy::CreateBoosters(const BoosterList& boosterData,
                                                                             int) const {
    // One entry of 3 becomes three tokens marked "1". One entry of 6 becomes a single token marked
    // "6", and two entries become one token each, whatever their amounts.
    bool isSplit = boosterData.size() == 1 && boosterData.front().amount <= MaxSeparateByCountAmount;
    std::vector<BoosterControlModel> tokens;
    for (auto& entry : boosterData)
        for (int i = 0; i < (isSplit ? entry.amount : 1); ++i)
            tokens.push_back(
                {EventFrameworkExtensions::GetBoosterType(entry), std::to_string(isSplit ? 1 : entry.amount), nullptr});
    return tokens;
}

std::vector<BoosterControlModel> HatchlingsSpawnStrategy::CreateBoosters(const BoosterList& boosterData,
                                                                         int tokensActiveCount) const {
    constexpr int MOST_IN_ROW = 9, MOST_HATCHLINGS = 5;
    int total = TotalAmount(boosterData);
    // With a total of 7 and 6 tokens already in the row, min(7, 3, 5) gives 3 tokens. If the row
    // already has 9 or more, the result is not positive and the loop makes none.
    int shown = std::min({total, MOST_IN_ROW - tokensActiveCount, MOST_HATCHLINGS});
    // Four sprites give 3 usable ones. The result is at least 1, so a single sprite is still used
    // and the remainder below never divides by 0.
    std::size_t usedSprites = std::max<std::size_t>(m_sprites.size(), 2) - 1;
    std::vector<BoosterControlModel> tokens;
    // Only the last token has a label, and only if some are left over: 7 in total with 3 shown
    // gives "+4".
    for (auto& entry : boosterData)
        for (int i = 0; i < shown; ++i)
            tokens.push_back({EventFrameworkExtensions::GetBoosterType(entry),
                              i == shown - 1 && total > shown ? "+" + std::to_string(total - shown) : "",
                              m_sprites.empty() ? nullptr : m_sprites[static_cast<std::size_t>(i) % usedSprites]});
    return tokens;
}

COMPONENT(WinStreakBoosterControl);

}  // namespace game::events::winstreak
