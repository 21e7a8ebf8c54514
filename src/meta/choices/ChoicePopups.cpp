/*
 * Two popups fill themselves in Setup, wait for a tap and pass the result to the callback they
 * were given. The image popup builds its whole grid at once and reports a badge id, or NO_CHOICE
 * if it is closed without one. The region popup builds a first batch of rows, then adds others as
 * its scroll view asks for them. Both ignore a close while they are already closing, which keeps
 * the callback to one call.
 */
#include "meta/choices/ChoicePopups.h"

#include "audio/Core.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "meta/player/PlayerProfile.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IInventory.h"

namespace game::choices {
namespace {

constexpr int PLAYER_BADGE = 0, TEAM_BADGE = 1;

// Travels with each row through the scroll view and comes back in OnRowRequested, to tell which
// region the neighbour shows.
struct RowIndex : Object {
    explicit RowIndex(int index) : index(index) {}

    int index;
};

}  // namespace

// --- Avatars and emblems

void ChooseImagePopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_imagesRoot, m_badgeTemplate, m_nextUnlockPlayerLevelLabel);
}

// Available badges go in before locked ones. The callback is stored before the list is checked, so
// with an empty list closing still reports NO_CHOICE.
void ChooseImagePopup::Setup(const std::vector<Ref<records::BadgeData>>& badges, Action<int> callback,
                             bool showNextUnlock) {
    m_badgeIDToGamgeObjectMapping.clear();
    m_callback = std::move(callback);
    if (badges.empty()) return LogError("ChooseImagePopups badge list empty!");
    m_imagesRoot->ClearChildren();
    for (auto& badge : badges)
        if (IsAvailable(*badge)) AddBadge(badge);
    // A special avatar stays a secret until it is unlocked.
    for (auto& badge : badges)
        if (badge->badgeType == PLAYER_BADGE && !IsAvailable(*badge) &&
            badge->id < assets::BadgeSpriteMapping::SPECIAL_AVATAR_STARTING_INDEX)
            AddBadge(badge);
    ShowNextUnlock(showNextUnlock);
}

// Team badges need no unlocking. A badge of any other type than the two is unavailable, and Setup
// leaves it out.
bool ChooseImagePopup::IsAvailable(const records::BadgeData& badge) {
    if (badge.badgeType != PLAYER_BADGE) return badge.badgeType == TEAM_BADGE;
    return m_playerProfile->IsUnlocked(contracts::IPlayerProfile::UnlockType::PlayerBadge, badge.id);
}

void ChooseImagePopup::AddBadge(const Ref<records::BadgeData>& badge) {
    if (badge->id == 0) return;
    // The reference points into the map, so a new id makes an empty slot that is filled below. A
    // filled slot means a duplicate id, and the first view is kept.
    auto& view = m_badgeIDToGamgeObjectMapping[badge->id];
    if (view) return LogError("m_badgeIDToGamgeObjectMapping already contains badge id: " + std::to_string(badge->id));
    view = Instantiate(m_badgeTemplate, m_imagesRoot, m_diContainer);
    view->SetName("Badge" + std::to_string(badge->id));
    auto frame = view->FindInChildren<shell::FrameBadge>();
    frame->SetBadge(badge);
    if (IsAvailable(*badge))
        view->Find<Button>()->OnClick().Add([this, id = badge->id] { Choose(id); });
    else
        frame->LockBadge();
    view->FindChild("Lock")->SetActive(!IsAvailable(*badge));
}

// Switches the block two parents above the label, not just the number. If the next avatar comes at
// level 12, a player at level 9 sees it and one at level 12 does not.
void ChooseImagePopup::ShowNextUnlock(bool isWanted) {
    int level = m_playerProfile->GetNextLevelToUnlockAvatar();
    m_nextUnlockPlayerLevelLabel->SetText(std::to_string(level));
    m_nextUnlockPlayerLevelLabel->Owner()->Parent()->Parent()->SetActive(isWanted &&
                                                                         m_coreProgress->PlayerLevel() < level);
}

void ChooseImagePopup::Choose(int id) {
    if (IsDissappearing() || IsClosed()) return;
    audio::Core::PostEvent(id == NO_CHOICE ? "ui/ui_back" : "ui/ui_select");
    Popup::Close();
    if (m_callback) m_callback(id);
}

// --- Regions

void ChooseRegionPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_buttonsParent, m_buttonTemplate, m_countryMapping, m_dynamicScrollRect);
}

void ChooseRegionPopup::Setup(const std::string& currentSelection, bool showAny, Action<std::string> callback) {
    constexpr int FIRST_ROWS = 15;
    m_selectedCountry = currentSelection;
    m_callback = std::move(callback);
    m_regions = m_countryMapping->GetSortedRegions();
    if (showAny) m_regions.insert(m_regions.begin(), TeamCountryMapping::GetRegionAny());
    // AddRow ticks by this key and not by the code, so it must be set before the first row. An
    // unknown code thus ticks the region whose name stands in for it.
    m_selectedName = m_countryMapping->GetLocalizationKey(currentSelection, showAny);
    // Of 40 regions this builds rows 0 to 14; of 8 it builds rows 0 to 6 and leaves the last to
    // OnRowRequested.
    for (int i = 0; i < FIRST_ROWS && i < std::ssize(m_regions) - 1; ++i) AddRow(i, Position::Bottom);
    m_dynamicScrollRect->RequestMessageCallback = {this, &ChooseRegionPopup::OnRowRequested};
    m_dynamicScrollRect->ScrollToTop();
}

// Next to row 14 this adds row 15 at the bottom or row 13 at the other side. Without a neighbour
// it starts from the last region. False means that there is no such row.
bool ChooseRegionPopup::OnRowRequested(const Ref<Object>& neighbour, Position side) {
    auto row = neighbour.As<RowIndex>();
    int last = static_cast<int>(m_regions.size()) - 1;
    return AddRow(row ? row->index + (side == Position::Bottom ? 1 : -1) : last, side);
}

bool ChooseRegionPopup::AddRow(int index, Position side) {
    if (index < 0 || index >= std::ssize(m_regions)) return false;
    auto& region = m_regions[static_cast<std::size_t>(index)];
    auto row = Instantiate(m_buttonTemplate, m_buttonsParent, m_diContainer);
    row->SetName("Region" + region.code);
    row->FindInChildren<ui::LocalizedRichText>()->SetKey(region.nameLocalization);
    row->FindChild("Row/Tick")->SetActive(region.nameLocalization == m_selectedName);
    row->FindInChildren<Button>()->OnClick().Add([this, code = region.code] { Select(code); });
    m_dynamicScrollRect->AddMessage(row, New<RowIndex>(index), side);
    return true;
}

void ChooseRegionPopup::Select(const std::string& code) {
    // Must precede Close, which hands this member to the callback.
    m_selectedCountry = code;
    Close();
    audio::Core::PostEvent("ui/ui_select");
}

void ChooseRegionPopup::Close() {
    if (IsDissappearing() || IsClosed()) return;
    audio::Core::PostEvent("ui/ui_back");
    Popup::Close();
    if (m_callback) m_callback(m_selectedCountry);
}

COMPONENT(ChooseImagePopup);
COMPONENT(ChooseRegionPopup);

}  // namespace game::choices
