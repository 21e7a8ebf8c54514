// What a check of authored content found.
#pragma once
#include <string>

namespace game::data {

struct ValidationResult {
    bool isValid = true;
    std::string message{}, error{};
    bool preventSaving = false;

    ValidationResult() = default;

    ValidationResult(bool isValid, std::string message, bool preventSaving = false)
        : isValid(isValid), message(std::move(message)), preventSaving(preventSaving) {}
};

}  // namespace game::data
