#include "events/kinds/photoshoot/PhotoshootVisualization.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "framework/data/StoredFields.h"

namespace game::events::photoshoot {

// --- all sets

void PhotoshootVisualization::Describe(Fields& f) { STORED(m_setsRoot); }

void PhotoshootVisualization::OnAwake() {
    for (auto& child : m_setsRoot->Children()) {
        if (auto set = child->Find<PhotoshootVisualizationSet>())
            m_sets.push_back(set);
        else
            LogError("The part " + child->Name() + " of the photo shows no set of props.");
    }
}

void PhotoshootVisualization::Setup(const std::vector<std::vector<int>>& activatedItems) {
    if (m_sets.size() != activatedItems.size())
        return LogError(fmt::format("The photo has {} sets instead of {}.", m_sets.size(), activatedItems.size()));
    for (std::size_t i = 0; i < m_sets.size(); ++i) m_sets[i]->Setup(activatedItems[i], {});
}

void PhotoshootVisualization::SetupSet(int setIndex, const std::vector<int>& activatedItems,
                                       const std::vector<int>& oldState) {
    if (setIndex < 0 || setIndex >= std::ssize(m_sets))
        return LogError(fmt::format("The photo has no set {}.", setIndex));
    m_sets[setIndex]->Setup(activatedItems, oldState);
}

// --- one set

void PhotoshootVisualizationSet::Describe(Fields& f) { STORED(m_itemActivationParticles); }

void PhotoshootVisualizationSet::OnAwake() {
    for (auto& effect : m_itemActivationParticles) effect->SetActive(false);
}

bool PhotoshootVisualizationSet::Fits(const Marks& activatedItems) const {
    if (std::ssize(activatedItems) == GetItemCount()) return true;
    LogError(
        fmt::format("{} shows {} props instead of {}.", OwnerPtr()->Name(), GetItemCount(), activatedItems.size()));
    return false;
}

void PhotoshootVisualizationSet::Setup(const Marks& activatedItems, const std::optional<Marks>& oldState) {
    if (!oldState || m_itemActivationParticles.empty()) return;
    if (m_itemActivationParticles.size() != activatedItems.size() || oldState->size() != activatedItems.size())
        return LogError("The props of " + Owner()->Name() + " do not match its effects.");
    for (std::size_t i = 0; i < activatedItems.size(); ++i) {
        if (activatedItems[i] <= 0 || (*oldState)[i] > 0) continue;
        m_itemActivationParticles[i]->SetActive(false);  // One that still plays begins again.
        m_itemActivationParticles[i]->SetActive(true);
    }
}

namespace {

class PhotoshootVisualizationSetBasic : public PhotoshootVisualizationSet {
public:
    void Describe(Fields& f) override {
        PhotoshootVisualizationSet::Describe(f);
        STORED(m_items);
    }

    void Setup(const Marks& activatedItems, const std::optional<Marks>& oldState) override {
        if (!Fits(activatedItems)) return;
        for (std::size_t i = 0; i < m_items.size(); ++i) m_items[i]->SetActive(activatedItems[i] > 0);
        PhotoshootVisualizationSet::Setup(activatedItems, oldState);
    }

    int GetItemCount() const override { return static_cast<int>(m_items.size()); }

private:
    std::vector<Ref<Entity>> m_items;
};

struct SkeletalSubItemData {
    std::string Slot;
    Ref<Sprite> Attachment;

    void Describe(Fields& f) { f("Slot", Slot)("Attachment", Attachment); }
};

struct SkeletalItemData {
    std::vector<SkeletalSubItemData> SubItems;

    void Describe(Fields& f) { f("SubItems", SubItems); }
};

class PhotoshootVisualizationSetSkeletal : public PhotoshootVisualizationSet {
public:
    void Describe(Fields& f) override {
        PhotoshootVisualizationSet::Describe(f);
        STORED(m_skeletalAttachmentsHandler, m_items);
    }

    void Setup(const Marks& activatedItems, const std::optional<Marks>& oldState) override {
        if (!Fits(activatedItems)) return;
        for (auto& item : m_items)
            for (auto& part : item.SubItems) m_skeletalAttachmentsHandler->ResetAttachment(part.Slot);
        for (std::size_t i = 0; i < m_items.size(); ++i)
            for (auto& part : m_items[i].SubItems)
                if (activatedItems[i] > 0) m_skeletalAttachmentsHandler->SetAttachment(part.Slot, part.Attachment);
        PhotoshootVisualizationSet::Setup(activatedItems, oldState);
    }

    int GetItemCount() const override { return static_cast<int>(m_items.size()); }

private:
    Ref<SkeletalAttachmentsHandler> m_skeletalAttachmentsHandler;
    std::vector<SkeletalItemData> m_items;
};

}  // namespace

// --- the puppet

void SkeletalAttachmentsHandler::ResetAttachment(const std::string& slotName) {
    Owner()->Find<Puppet>()->Exchange(slotName, nullptr);
}

void SkeletalAttachmentsHandler::SetAttachment(const std::string& slotName, const Ref<Sprite>& attachment) {
    Owner()->Find<Puppet>()->Exchange(slotName, attachment);
}

COMPONENT(PhotoshootVisualization);
COMPONENT(PhotoshootVisualizationSetBasic);
COMPONENT(PhotoshootVisualizationSetSkeletal);
COMPONENT(SkeletalAttachmentsHandler);

}  // namespace game::events::photoshoot
