// The signals between the services and screens of the album, which do not include each other.
#pragma once
#include <string>
#include <vector>

namespace game::events::album {

struct OpenEnvelopeResult {  // What one envelope holds. The first three lists have an entry for each snap.
    bool Success = false;
    std::vector<std::string> SnapIds;
    std::vector<bool> IsNewSnap;
    std::vector<int> DrawnRarities;
    int StarsGained = 0;  // For the doubles.
};

struct SetCompletedArgs {
    int ChapterIndex = 0, AlbumTierIndex = 0;
};

struct SetCompletionDetectedSignal {  // Sent after a reveal, for each full set whose reward has not been claimed.
    SetCompletedArgs Args;
};

struct RefreshNimbraAlbumViewSignal {};  // An envelope has changed the album.

struct EnvelopeInfoPopupSignal {  // The tooltip of an envelope was tapped.
    std::string EnvelopeItemId;
};

}  // namespace game::events::album
