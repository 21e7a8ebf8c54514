// Tells which features the player's age allows. The splash screen copies the answers from the SDK once per login.
#pragma once
#include "engine/core/Enum.h"

namespace game::sdk {

ENUM(FeatureEligibilityValue, AccountMarketing, AccountReadable, ATT, Login3rdParty, PushMessages, MlExperiments,
     SocialSharing, Surveys, TextChat, TextInput, PersonalizedOffers)

class FeatureEligibilityHelper {
public:
    static void Init(bool respectFEVs, bool ageCheckEnabled);
    static bool IsEligible(FeatureEligibilityValue value);
    static bool IsEligibleText();  // The player may both read and write free text.
    static void SetEligible(FeatureEligibilityValue value, bool isEligible);
    static void ResetStatics();

    static inline bool RespectFEVs = false;  // While it is false, everything is allowed.
};

}  // namespace game::sdk
