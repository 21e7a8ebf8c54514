// What a live event implements to fill its screen of the loss-aversion flow.
#pragma once
#include "shared/contracts/ILossAversion.h"

namespace game::contracts {

// The state names the panel's template, which starts from ui/loss/Panel. It is made when its screen is shown.
class ILossAversionPanel {
public:
    struct Flow {
        Ref<IPlayerStatistics> playerStats;
        Ref<std::vector<std::string>> eventsShown;  // A panel adds the event configurations that it presents.
        std::string preferredEvent;                 // If it is not empty, the panel presents this configuration.
        records::DifficultyLabelType difficulty{};
    };

    virtual ~ILossAversionPanel() = default;
    virtual void Setup(const Flow& flow) = 0;

    virtual std::string ShownEventConfiguration() const { return ""; }  // Some screens are reported under this name.
};

}  // namespace game::contracts
