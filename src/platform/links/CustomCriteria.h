// CustomCriteria lists the profile fields by which a remote configuration can select players.
#pragma once
#include "engine/core/Json.h"

namespace game::links {

class CustomCriteria {
public:
    struct Payload {
        std::string displayName, variableName;
        std::string dataType;  // It is "BOOLEAN", "INTEGER", "FLOAT" or "STRING".
    };

    static const std::map<std::string, Json::Kind>& GetValidDataTypes();
    static std::vector<Payload> GetLocalCriteriaList();
};

}  // namespace game::links
