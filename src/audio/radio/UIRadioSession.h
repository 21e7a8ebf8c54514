// UIRadioSession: collects the UI packets of a frame and posts those that no other sound blocks.
#pragma once
#include "audio/radio/RadioSession.h"
#include "audio/radio/UIRadioPacket.h"

namespace game::audio {

class UIRadioModule : public RadioModule {
public:
    struct Packets {
        void Describe(Fields& f);

        Ref<UIRadioPacket> PopupOpen, PopupClose, ButtonSelect, ButtonBack;
    };

    void Describe(Fields& f) override;
    Ref<IRadioSession> InstantiateSession() override;

    Packets DefaultPackets;
};

class UIRadioSession : public RadioSession<UIRadioModule>, public ILateTickable {
public:
    struct OnDefaultPopupOpen {};

    struct OnDefaultPopupClose {};

    struct OnDefaultButtonSelect {};

    struct OnDefaultButtonBack {};

    // These two accompany a popup's packets, so that the popup below gets its snapshot back when the upper one goes.
    struct OnPopupShown {
        Ref<Component> Popup;
        Ref<UIRadioPacket> OpenPacket;  // Null means the default packet.
    };

    struct OnPopupHidden {
        Ref<Component> Popup;
        Ref<UIRadioPacket> ClosePacket;  // Null means the default packet.
    };

    using RadioSession::RadioSession;
    void HandleUIRadioPacket(const Ref<UIRadioPacket>& packet);
    bool DoesSignalCollideWithQueue(const Ref<UIRadioPacket>& packet) const;
    void LateTick() override;

private:
    void Connect() override;
    void ResolveSignalQueue();
    Ref<UICategory> FindBlocker(const UIRadioPacket& packet) const;
    void Post(const UIRadioPacket& packet);
    void HandlePopupShown(const OnPopupShown& signal);
    void HandlePopupHidden(const OnPopupHidden& signal);
    void RestoreSnapshotOfTopPopup();

    std::map<const UICategory*, double> m_nodeBlockersLookup;  // The unscaled time at which each category last played.
    std::vector<Ref<UIRadioPacket>> m_nodeQueue, m_approvedNodeQueue;
    std::vector<OnPopupShown> m_shownPopups;  // Those that have a snapshot. The top one is last.
    bool m_wasPopupHidden = false;
};

}  // namespace game::audio
