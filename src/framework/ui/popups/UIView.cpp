/*
 * Spreads named values over the tags below a view. The tags are indexed by name on waking or by
 * ReloadTags, and SetContent stores the values before it hands each to its tags.
 */
#include "framework/ui/popups/UIView.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game::ui {

void UIView::OnAwake() { ReloadTags(); }

void UIView::ReloadTags() {
    m_tags.clear();
    for (auto& tag : OwnerPtr()->FindAllInChildren<ContentTag>()) m_tags[tag->Tag()].push_back(tag);
}

std::vector<Ref<ContentTag>> UIView::FindTags(const std::string& name) const {
    auto found = m_tags.find(name);
    return found == m_tags.end() ? std::vector<Ref<ContentTag>>() : found->second;
}

Ref<ContentTag> UIView::FindTag(const std::string& name) const {
    auto tags = FindTags(name);
    return tags.empty() ? nullptr : tags.front();
}

void UIView::SetTagContent(const std::string& name, const AnyValue& value) {
    // FindTags returns a copy, so a tag that reloads the index while taking its value does not
    // break this loop.
    for (auto& tag : FindTags(name))
        if (tag) tag->SetContent(value);
}

void UIView::SetContent(const Content& content) {
    // Replaces all earlier values, those from AddContent too. Tags whose names are not in the new
    // content keep what they show.
    m_content = content;
    for (auto& [name, value] : content) SetTagContent(name, value);
}

void UIView::AddContent(const std::string& key, AnyValue value) { m_content.Set(key, std::move(value)); }

void UIView::RunCallback(const std::string& name) const {
    // A missing name gives an empty action, which is not called.
    if (auto callback = GetContent<Action<>>(name)) callback();
}

COMPONENT(UIView);

}  // namespace game::ui
