// What the popup host asks of a popup. Contracts of single popups extend it.
#pragma once
#include <optional>
#include <vector>

#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"
#include "shared/contracts/Values.h"

namespace game::contracts {

using PopupContent = Values;  // Holds what the popup is to show, by the tags of its parts.
// These are sent when it opens. Without them, the opening is not reported.
using PopupAnalytics = std::optional<Parameters>;

class IPopup {
public:
    virtual ~IPopup() = default;
    virtual void Init(const Ref<ui::PopupHost>& host, const PopupContent& content) = 0;
    virtual void Close() = 0;
    virtual std::vector<Action<>>& OnCloseActions() = 0;  // These run once it has closed. Callers may add to them.
    virtual void PlayAppearAnimation() = 0;
};

}  // namespace game::contracts
