/*
 * Turns a popup's two button callbacks into one awaitable bool, so that a sign-in flow can wait
 * for the player's choice.
 */
#include "platform/social/SocialPopups.h"

#include "engine/core/Game.h"

namespace game::social {

Task<bool> SocialQuestionPopup::AskAsync() {
    CompletionSource<bool> answer;
    auto answerWith = [this, answer](bool isFirst) {
        return [=, this] {
            Close();
            // A later click changes nothing, because the first answer stands.
            answer.TrySetResult(isFirst);
        };
    };
    Callback1().Add(answerWith(true));
    Callback2().Add(answerWith(false));
    return answer.Task();
}

COMPONENT(FacebookDisconnectPopup);
COMPONENT(ContinueAppleSignInPopup);

}  // namespace game::social
