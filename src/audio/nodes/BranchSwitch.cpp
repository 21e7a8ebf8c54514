#include "audio/nodes/BranchSwitch.h"

#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/player/AudioManager.h"

namespace game::audio {

Ref<Hierarchy> BranchSwitch::GetHierarchy() const {
    auto node = Node();
    return node ? node->GetHierarchy() : nullptr;
}

void BranchSwitch::SetSwitchGroup(std::string newName) {
    DetachFromHierarchy();
    m_switchGroup = std::move(newName);
    AttachToHierarchy();
}

void BranchSwitch::SetLabel(std::string newLabel) {
    m_label = std::move(newLabel);
    BranchSwitchChanged();
}

void BranchSwitch::SetTogglable(bool isTogglable) {
    m_isTogglable = isTogglable;
    BranchSwitchChanged();
}

bool BranchSwitch::IsActive() const {
    if (m_switchGroup.empty()) return true;
    auto hierarchy = GetHierarchy();
    if (m_isTogglable) return hierarchy && hierarchy->BranchSwitches.IsGroupActive(m_switchGroup);
    return m_label == (hierarchy ? hierarchy->BranchSwitches.GetActiveLabel(m_switchGroup) : "");
}

void BranchSwitch::AttachToHierarchy() {
    if (auto hierarchy = GetHierarchy()) hierarchy->BranchSwitches.RegisterBranchSwitch(this);
    BranchSwitchChanged();
}

void BranchSwitch::DetachFromHierarchy() {
    if (auto hierarchy = GetHierarchy()) hierarchy->BranchSwitches.UnregisterBranchSwitch(this);
    BranchSwitchChanged();
}

void BranchSwitch::BranchSwitchChanged() {
    if (auto node = Node()) node->OnBranchSwitchUpdated();
    OnBranchSwitchUpdated();
}

HierarchyBranchSwitches& HierarchyBranchSwitches::ActiveHierarchyBranchSwitches() {
    return AudioManager::ActiveHierarchy()->BranchSwitches;
}

std::set<std::string> HierarchyBranchSwitches::GetBranchSwitchGroups() const {
    std::set<std::string> groups;
    for (auto& entry : m_branchSwitches) groups.insert(entry.first);
    for (auto& entry : m_activeBranchSwitchLabels) groups.insert(entry.first);
    for (auto& entry : m_activeBranchSwitches) groups.insert(entry.first);
    return groups;
}

std::string HierarchyBranchSwitches::GetActiveLabel(const std::string& switchGroup) const {
    auto found = m_activeBranchSwitchLabels.find(switchGroup);
    return found == m_activeBranchSwitchLabels.end() ? "" : found->second;
}

bool HierarchyBranchSwitches::IsGroupActive(const std::string& switchGroup) const {
    auto found = m_activeBranchSwitches.find(switchGroup);
    return found != m_activeBranchSwitches.end() && found->second;
}

void HierarchyBranchSwitches::RegisterBranchSwitch(const Ref<BranchSwitch>& branchSwitch) {
    auto& group = m_branchSwitches[branchSwitch->SwitchGroup()];
    if (!std::count(group.begin(), group.end(), branchSwitch)) group.push_back(branchSwitch);
}

void HierarchyBranchSwitches::UnregisterBranchSwitch(const Ref<BranchSwitch>& branchSwitch) {
    auto group = m_branchSwitches.find(branchSwitch->SwitchGroup());
    if (group == m_branchSwitches.end()) return;
    std::erase(group->second, branchSwitch);
    if (group->second.empty()) m_branchSwitches.erase(group);
}

void HierarchyBranchSwitches::ActivateLabel(const std::string& switchGroup, const std::string& activatedLabel) {
    m_activeBranchSwitchLabels[switchGroup] = activatedLabel;
    Notify(switchGroup);
}

void HierarchyBranchSwitches::ActivateToggle(const std::string& switchGroup, bool activate) {
    m_activeBranchSwitches[switchGroup] = activate;
    Notify(switchGroup);
}

void HierarchyBranchSwitches::Notify(const std::string& switchGroup) {
    auto group = m_branchSwitches.find(switchGroup);
    if (group == m_branchSwitches.end()) return;
    for (auto& branchSwitch : std::vector(group->second)) branchSwitch->BranchSwitchChanged();
}

void HierarchyBranchSwitches::ClearBranchSwitches() { *this = {}; }

void HierarchyBranchSwitches::UpdateHierarchy(const Hierarchy& hierarchy) {
    m_branchSwitches.clear();
    for (auto& node : std::vector(hierarchy.Nodes()))
        if (node->Switch) node->Switch->AttachToHierarchy();
}

}  // namespace game::audio
