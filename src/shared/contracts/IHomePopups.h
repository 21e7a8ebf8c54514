// The popups of other features that the home screen opens, and the signal that resets it.
#pragma once
#include "framework/ui/popups/IPopup.h"

namespace game::records {
struct Member;
}

namespace game::contracts {

struct ResetPlayScreen {};  // This signal makes the play screen forget its variant and its background.

class ISettingsPopup : public virtual ui::IPopup {
public:
    virtual void Setup(bool hasUnreadSupportMessages) = 0;
};

class IPlayerProfilePopup : public virtual ui::IPopup {
public:
    struct Player {
        std::string name;
        int avatar = 0;
        std::string tag;
        bool ownTeam = false;
        Ref<records::Member> member;  // It is null unless the player is in our team.
        bool fromMemberList = false;
        std::string teamId;
        // A leaderboard has no member, and gives the frame and the album emblem here.
        int avatarFrameType = 0, rankId = 0;
        std::string badge;
    };

    virtual void Setup(const Player& player) = 0;
};

class IEditProfilePopup : public virtual ui::IPopup {};

class IEmblemSelectionPopup : public virtual ui::IPopup {};  // The album brings it.

class IJourneyMapPopup : public virtual ui::IPopup {};

class IPortfolioPromoPopup : public virtual ui::IPopup {};

}  // namespace game::contracts
