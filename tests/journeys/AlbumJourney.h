// The steps that the journeys through the sticker album share.
#pragma once
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "events/kinds/album/NimbraAlbumEnvelopeOpener.h"
#include "journeys/Journey.h"

namespace game {

class AlbumJourney : public Journey {
protected:
    using Opener = events::album::NimbraAlbumEnvelopeOpener;

    double m_hours = 100;  // From the album's start to its end.

    void StartAlbum(int packs = 0) {  // Its cover is then open.
        Settings().events = "album";
        Begin({.level = 30, .atHome = true});
        GivePacks(packs);
        Command({"event", "album", std::to_string(m_hours)});
        Sync();
        WaitForPopup("JoinPopup");
        Wait(1);
    }

    void BeginWithAlbum() {  // The player has met the album and is back at home.
        StartAlbum();
        Tap("JoinPopup/Open");
        TearPack();
        FollowFinger();
        Tap("HomeTab");
        Wait(1);
        Sync();
    }

    void GivePacks(int packs) { Command({"set", PlayerTag(), "Envelope", "EnvelopeCommon", std::to_string(packs)}); }

    void TearPack() {
        WaitForPopup("EnvelopeRevealPopup");
        Wait(2);
        Tap("EnvelopeRevealPopup/Tap");
        Wait(3);
        Tap("EnvelopeRevealPopup/Tap");
        Wait(4);
    }

    void FollowFinger() {
        WaitForPopup("GuidedTap");
        Wait(1);
        Tap("GuidedTap/AlbumTab");
        Tap("Infogram/Continue");
        Tap("GuidedTap/SetItem");
        WaitForPopup("SetPopup");
        Wait(1);
        PressBack();
        Wait(4);
    }

    void ClaimSet() {
        WaitForPopup("SetCompleted");
        WaitUntil("the prize can be claimed", [this] { return CanTap("SetCompleted/Claim"); });
        auto claimed = State().ClaimedChapterIndices.size();
        Tap("SetCompleted/Claim");
        WaitUntil("the set is paid", [=, this] { return State().ClaimedChapterIndices.size() > claimed; });
        Wait(3);
    }

    void ClaimFullSets() {  // Also opens the packs in their prizes.
        while (State().ClaimedChapterIndices.size() < State().CompletedChapterIndices.size()) {
            ClaimSet();
            while (IsOpen("EnvelopeRevealPopup")) TearPack();
            Sync();
        }
    }

    Ref<events::album::NimbraAlbumEvent> Album() {
        return Service<events::album::NimbraAlbumDataProvider>()->CurrentEvent();
    }

    events::album::NimbraAlbumEventState State() {
        return Service<events::album::NimbraAlbumEventManager>()->StateOf(*Album());
    }

    Json AlbumOnServer() { return StateOnServer()["nimbraAlbumEvents"][0]; }

    // Opens packs as the screen does, but shows nothing.
    void OpenUnseenUntil(const std::function<bool()>& isEnough) {
        int packs = 0;
        for (; !isEnough(); ++packs) {
            Service<Opener>()->OpenEnvelope(0, contracts::EnvelopeRevealHeader::None, /*spendsInventory=*/true);
            Service<Opener>()->ClaimEnvelope();
        }
        GivePacks(packs);  // The game has not heard of them, or it would have shown them.
        Sync();
    }
};

}  // namespace game
