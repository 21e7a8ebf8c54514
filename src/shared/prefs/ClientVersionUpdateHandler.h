// Records the version that the player started last, and what an update from an old one asks for.
#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "shared/Forward.h"

namespace game::prefs {

class ClientVersionUpdateHandler : public Object {
public:
    void HandleVersionUpdate(contracts::IUserPrefs& userPrefs);  // Updates to this build's version.
    void HandleVersionUpdate(contracts::IUserPrefs& userPrefs, const std::string& currentVersion);

private:
    bool m_isUpdateHandled = false;  // It happens once in a run.
};

}  // namespace game::prefs
