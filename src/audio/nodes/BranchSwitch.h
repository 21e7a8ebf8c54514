// Branch switches choose between variants of the audio tree while the game runs.
// A node whose switch is inactive leaves the hierarchy, and nothing at or below it can be posted.
#pragma once
#include <set>

#include "engine/core/Game.h"

namespace game::audio {

class AudioNode;
class Hierarchy;

class BranchSwitch : public Object {
public:
    explicit BranchSwitch(const Ref<AudioNode>& node) : m_node(node) {}

    Ref<AudioNode> Node() const { return m_node.Lock(); }

    Ref<Hierarchy> GetHierarchy() const;

    const std::string& SwitchGroup() const { return m_switchGroup; }

    const std::string& Label() const { return m_label; }

    bool IsTogglable() const { return m_isTogglable; }

    void SetSwitchGroup(std::string newName);
    void SetLabel(std::string newLabel);
    void SetTogglable(bool isTogglable);

    // A toggle is off until it is switched on. The empty label is active until another label is chosen.
    bool IsActive() const;

    void AttachToHierarchy();
    void DetachFromHierarchy();
    void BranchSwitchChanged();

    Actions<> OnBranchSwitchUpdated;

private:
    Weak<AudioNode> m_node;
    std::string m_switchGroup, m_label;
    bool m_isTogglable = false;
};

// The switches of one hierarchy and the state of each group. A group keeps its state when it has no switches.
class HierarchyBranchSwitches {
public:
    static HierarchyBranchSwitches& ActiveHierarchyBranchSwitches();

    const std::map<std::string, bool>& ActiveBranchSwitches() const { return m_activeBranchSwitches; }

    const std::map<std::string, std::string>& ActiveBranchSwitchLabels() const { return m_activeBranchSwitchLabels; }

    const std::map<std::string, std::vector<Ref<BranchSwitch>>>& BranchSwitches() const { return m_branchSwitches; }

    std::set<std::string> GetBranchSwitchGroups() const;
    std::string GetActiveLabel(const std::string& switchGroup) const;  // Empty when none was chosen.
    bool IsGroupActive(const std::string& switchGroup) const;

    void RegisterBranchSwitch(const Ref<BranchSwitch>& branchSwitch);
    void UnregisterBranchSwitch(const Ref<BranchSwitch>& branchSwitch);
    void ActivateLabel(const std::string& switchGroup, const std::string& activatedLabel);
    void ActivateToggle(const std::string& switchGroup, bool activate);
    void ClearBranchSwitches();
    void UpdateHierarchy(const Hierarchy& hierarchy);  // Registers the switches of its nodes, and no others.

private:
    void Notify(const std::string& switchGroup);

    std::map<std::string, std::vector<Ref<BranchSwitch>>> m_branchSwitches;
    std::map<std::string, bool> m_activeBranchSwitches;
    std::map<std::string, std::string> m_activeBranchSwitchLabels;
};

}  // namespace game::audio
