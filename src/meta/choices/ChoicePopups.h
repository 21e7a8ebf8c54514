// Popups in which the player picks an avatar, an emblem or a region. Each calls back once, when it closes.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "framework/ui/scrolling/DynamicScrollRect.h"
#include "meta/choices/TeamCountryMapping.h"
#include "shared/Forward.h"

namespace game::player {
class PlayerProfile;
}

namespace game::choices {

class ChooseImagePopup : public ui::Popup {
public:
    static constexpr int NO_CHOICE = -1;

    void Describe(Fields& f) override;
    void Setup(const std::vector<Ref<records::BadgeData>>& badges, Action<int> callback, bool showNextUnlock);

    void Close() override { Choose(NO_CHOICE); }

private:
    bool IsAvailable(const records::BadgeData& badge);
    void AddBadge(const Ref<records::BadgeData>& badge);
    void ShowNextUnlock(bool isWanted);
    void Choose(int id);

    Ref<Entity> m_imagesRoot, m_badgeTemplate;  // The grid takes the height of its rows.
    Ref<RichText> m_nextUnlockPlayerLevelLabel;
    Action<int> m_callback;
    std::map<int, Ref<Entity>> m_badgeIDToGamgeObjectMapping;
    Inject<player::PlayerProfile> m_playerProfile;
    Inject<contracts::ICoreProgress> m_coreProgress;
};

class ChooseRegionPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    // The callback gets the current selection if the player picks nothing.
    void Setup(const std::string& currentSelection, bool showAny, Action<std::string> callback);
    void Close() override;

private:
    using Position = ui::DynamicScrollRect::Position;

    bool OnRowRequested(const Ref<Object>& neighbour, Position side);
    bool AddRow(int index, Position side);
    void Select(const std::string& code);

    Ref<Entity> m_buttonsParent, m_buttonTemplate;
    Ref<TeamCountryMapping> m_countryMapping;
    Ref<ui::DynamicScrollRect> m_dynamicScrollRect;
    std::string m_selectedCountry;
    std::string m_selectedName;  // The key of the name that the player saw for it.
    Action<std::string> m_callback;
    TeamCountryMapping::Regions m_regions;
};

}  // namespace game::choices
