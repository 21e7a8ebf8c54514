/*
 * Collects the UI packets of a frame and decides in LateTick which of them sound. Packets with an
 * event wait in m_nodeQueue; those that pass the category checks send their snapshot and move to
 * m_approvedNodeQueue, from which they are posted. Beside this, the session tracks the open popups
 * that have a snapshot, so that closing one brings back the snapshot of the popup beneath it. That
 * step must follow the queue, because the last snapshot sent decides.
 */
#include "audio/radio/UIRadioSession.h"

#include "audio/Core.h"
#include "audio/log/Logger.h"
#include "audio/radio/SnapshotRadioPacket.h"
#include "engine/core/Game.h"

namespace game::audio {

void UIRadioModule::Packets::Describe(Fields& f) {
    f("PopupOpen", PopupOpen)("PopupClose", PopupClose)("ButtonSelect", ButtonSelect)("ButtonBack", ButtonBack);
}

void UIRadioModule::Describe(Fields& f) {
    RadioModule::Describe(f);
    f("DefaultPackets", DefaultPackets);
}

Ref<IRadioSession> UIRadioModule::InstantiateSession() { return New<UIRadioSession>(Ref<UIRadioModule>(this)); }

void UIRadioSession::Connect() {
    auto& defaults = Mod()->DefaultPackets;
    Bind<UIRadioPacket>(this, &UIRadioSession::HandleUIRadioPacket);
    BindPacket<OnDefaultButtonBack>(defaults.ButtonBack);
    BindPacket<OnDefaultButtonSelect>(defaults.ButtonSelect);
    BindPacket<OnDefaultPopupOpen>(defaults.PopupOpen);
    BindPacket<OnDefaultPopupClose>(defaults.PopupClose);
    Bind<OnPopupShown>(this, &UIRadioSession::HandlePopupShown);
    Bind<OnPopupHidden>(this, &UIRadioSession::HandlePopupHidden);
}

void UIRadioSession::HandlePopupShown(const OnPopupShown& signal) {
    // A popup that is shown again moves to the end of the list, which counts as the top, and takes
    // its new packet.
    std::erase_if(m_shownPopups, [&](auto& shown) { return shown.Popup == signal.Popup; });
    auto& packet = signal.OpenPacket ? signal.OpenPacket : Mod()->DefaultPackets.PopupOpen;
    // Only records the popup; nothing is sent here. Popups without a snapshot are left out, since
    // there would be nothing to restore.
    if (packet && packet->SnapshotRadioPacket) m_shownPopups.push_back({signal.Popup, packet});
}

void UIRadioSession::HandlePopupHidden(const OnPopupHidden& signal) {
    bool hadSnapshot = std::erase_if(m_shownPopups, [&](auto& shown) { return shown.Popup == signal.Popup; }) > 0;
    auto& packet = signal.ClosePacket ? signal.ClosePacket : Mod()->DefaultPackets.PopupClose;
    // A close packet with a snapshot also counts when the popup had none of its own, because it
    // would override the snapshot of a popup that is still open. The flag defers the restore to
    // LateTick.
    if (hadSnapshot || (packet && packet->SnapshotRadioPacket)) m_wasPopupHidden = true;
}

// A popup that is closed at once, or destroyed, sends no close packet. Its snapshot must end all the same.
void UIRadioSession::RestoreSnapshotOfTopPopup() {
    bool hasVanished = std::erase_if(m_shownPopups, [](auto& shown) { return !shown.Popup || !shown.OpenPacket; }) > 0;
    // The exchange stands first so that the flag is cleared in either case.
    if (!std::exchange(m_wasPopupHidden, false) && !hasVanished) return;
    // With A below B, hiding B sends the snapshot of A after that of the close packet. If no popup
    // is left, the default close snapshot is sent only when one vanished; after a normal close
    // nothing more is needed.
    if (!m_shownPopups.empty())
        Packet::Send(m_shownPopups.back().OpenPacket->SnapshotRadioPacket);
    else if (auto& close = Mod()->DefaultPackets.PopupClose; close && hasVanished)
        Packet::Send(close->SnapshotRadioPacket);
}

void UIRadioSession::HandleUIRadioPacket(const Ref<UIRadioPacket>& packet) {
    if (!packet) return LogError("HandleUIRadioPacket: Missing UIRadioPacket");
    if (packet->EventName.empty()) {
        Logger::logger().Info("HandleUIRadioPacket: EventName is empty or null for UIRadioPacket: " + packet->Path());
        if (!packet->SnapshotRadioPacket) LogWarning("HandleUIRadioPacket: " + packet->Path() + " has nothing to do!");
        // Without a sound there is nothing to block, so the snapshot goes out at once and skips
        // the queue and the category checks.
        return Packet::Send(packet->SnapshotRadioPacket);
    }
    // The same asset sounds once per frame, however often it was sent.
    if (std::ranges::find(m_nodeQueue, packet) == m_nodeQueue.end()) m_nodeQueue.push_back(packet);
}

void UIRadioSession::LateTick() {
    // The queues are emptied after a failure too, or the same packet would fail in every frame.
    Guarded("ResolveSignalQueue", [this] { ResolveSignalQueue(); });
    m_nodeQueue.clear();
    m_approvedNodeQueue.clear();
    RestoreSnapshotOfTopPopup();
}

void UIRadioSession::ResolveSignalQueue() {
    std::erase_if(m_nodeQueue, [](auto& packet) { return !packet; });
    // The index and the copied reference keep this loop valid if a snapshot handler queues another
    // packet, which is then resolved in the same pass.
    for (std::size_t i = 0; i < m_nodeQueue.size(); ++i) {
        auto packet = m_nodeQueue[i];
        if (auto blocker = FindBlocker(*packet)) {
            Logger::logger().Info("ResolveSignalQueue " + packet->Path() + " was blocked by " + blocker->Path() + ".");
            if (packet->AlwaysUseSnapshot) Packet::Send(packet->SnapshotRadioPacket);
        } else if (DoesSignalCollideWithQueue(packet)) {
            Logger::logger().Info("ResolveSignalQueue " + packet->Path() +
                                  " collides with blocking packet from the same frame.");
        } else {
            // Snapshots go out in the order of arrival, so that the last packet of the frame decides.
            Packet::Send(packet->SnapshotRadioPacket);
            m_approvedNodeQueue.push_back(packet);
        }
    }
    // Posting waits until the whole queue is resolved, so the times that Post records affect later
    // frames only. Conflicts within a frame are left to DoesSignalCollideWithQueue.
    for (auto& packet : m_approvedNodeQueue) Post(*packet);
}

Ref<UICategory> UIRadioSession::FindBlocker(const UIRadioPacket& packet) const {
    if (!packet.Category) return nullptr;
    for (auto& blocker : packet.Category->Blockers) {
        auto played = m_nodeBlockersLookup.find(blocker.Get());
        // With a duration of 0.2 and a blocker posted at 10.0, a packet at 10.1 is blocked and one
        // at 10.25 passes. A blocker that has not been posted yet has no entry and blocks nothing.
        if (played != m_nodeBlockersLookup.end() && Time::Unscaled() - played->second < packet.Category->BlockDuration)
            return blocker;
    }
    return nullptr;
}

// Looks at the whole queue, so a blocker counts even if it arrived after this packet.
// BlockDuration plays no part here.
bool UIRadioSession::DoesSignalCollideWithQueue(const Ref<UIRadioPacket>& packet) const {
    if (!packet->Category) return false;
    auto& blockers = packet->Category->Blockers;
    return std::ranges::any_of(m_nodeQueue, [&](auto& other) {
        return other != packet && other->Category && std::ranges::find(blockers, other->Category) != blockers.end();
    });
}

void UIRadioSession::Post(const UIRadioPacket& packet) {
    Core::PostEvent(packet.EventName);
    // Only posted sounds are recorded, so a packet that was dropped doesn't extend the block. The
    // lookup keeps just the latest time for each category.
    if (packet.Category) m_nodeBlockersLookup[packet.Category.Get()] = Time::Unscaled();
}

CONFIG_ASSET(UIRadioModule);

}  // namespace game::audio
