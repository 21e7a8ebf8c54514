// The steps that the journeys through the sticker album share.
#pragma once
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "events/kinds/album/NimbraAlbumEnvelopeOpener.h"
#include "journeys/Journey.h"

namespace game {

class AlbumJourney : public Journey {
protected:
    using Opener = events::album::NimbraAlbumEnvelopeOpener;

    void BeginWithAlbum(int packs) {
        Settings().events = "album";
        Begin({.level = 30, .atHome = true});
        Command({"event", "album", "100"});
        Command({"set", PlayerTag(), "Envelope", "EnvelopeCommon", std::to_string(packs)});
        Sync();
        WaitUntil("the album is there", [this] { return bool(Album()); });
        Wait(1);
    }

    Ref<events::album::NimbraAlbumEvent> Album() {
        return Service<events::album::NimbraAlbumDataProvider>()->CurrentEvent();
    }

    events::album::NimbraAlbumEventState State() {
        return Service<events::album::NimbraAlbumEventManager>()->StateOf(*Album());
    }

    void OpenUnseen(int packs) {  // Opens them as the screen does, but shows nothing.
        for (int i = 0; i < packs; ++i) {
            Service<Opener>()->OpenEnvelope(0, contracts::EnvelopeRevealHeader::None, /*spendsInventory=*/true);
            Service<Opener>()->ClaimEnvelope();
        }
        Sync();
    }
};

}  // namespace game
