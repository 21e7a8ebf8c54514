#include "shared/assets/EventExtensions.h"

#include "engine/core/Game.h"
#include "shared/analytics/AnalyticsText.h"
#include "shared/bases/OsprinBilling.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventConfiguration.h"

namespace game::assets {

using records::BoosterType;

namespace {
template <class E> E ParseOrDefault(const std::string& name) {
    E value{};
    if (TryParseEnum(name, value)) return value;
    LogError("Failed to parse '" + name + "' to type " + EnumOf(E()).type + ". Using default value '" + ToString(E()) +
             "'");
    return E();
}

// Copies all fields but the boosters, whose types differ between the two records.
template <class To, class From> To CopyChargeRules(const From& from) {
    To to;
    to.enabled = from.enabled;
    to.useEventConfig = from.useEventConfig;
    to.collectingMethod = ParseOrDefault<decltype(to.collectingMethod)>(ToString(from.collectingMethod));
    to.persistBetweenLevels = from.persistBetweenLevels;
    to.launchWhenCharged = from.launchWhenCharged;
    to.maxCharges = from.maxCharges;
    to.chargesPerBoosterType = from.chargesPerBoosterType;
    to.chargesPerPowerUpType = from.chargesPerPowerUpType;
    to.chargesPerMatchSize = from.chargesPerMatchSize;
    return to;
}
}  // namespace

bool EventFrameworkExtensions::Equals(const records::InventoryItemStacked& item, std::string_view itemType,
                                      std::string_view itemId) {
    return item.Is(itemType, itemId);
}

bool EventFrameworkExtensions::IsAvatar(const records::InventoryItemStacked& item) {
    records::ItemType type{};
    return TryParseEnum(item.ItemType(), type) && type == records::ItemType::Avatar;
}

BoosterType EventFrameworkExtensions::GetBoosterType(const records::BoosterData& boosterData) {
    BoosterType type{};
    if (TryParseEnum(boosterData.item, type)) return type;
    LogError("Unknown booster type " + boosterData.item + ", defaulting to Rusk");
    return BoosterType::Rusk;
}

parameters::ChargedBoosterConfig EventFrameworkExtensions::ToLocalConfig(const records::ChargedBoosterConfig& config) {
    auto local = CopyChargeRules<parameters::ChargedBoosterConfig>(config);
    for (auto& name : config.spawnedBoosters) local.spawnedBoosters.push_back(ParseOrDefault<BoosterType>(name));
    return local;
}

records::ChargedBoosterConfig EventFrameworkExtensions::ToFrameworkConfig(
    const parameters::ChargedBoosterConfig& config) {
    auto framework = CopyChargeRules<records::ChargedBoosterConfig>(config);
    for (auto type : config.spawnedBoosters) framework.spawnedBoosters.push_back(ToString(type));
    return framework;
}

contracts::Parameters EventFrameworkExtensions::RetrieveSeasonPassData(bool seasonPassPurchased,
                                                                       const std::string& seasonPassProduct,
                                                                       const Ref<bases::OsprinBilling>& billing) {
    contracts::Parameters data{{"pass_purchased", analytics::Text(seasonPassPurchased)}};
    if (auto product = billing ? billing->GetProduct(seasonPassProduct) : nullptr)
        data.Add("pass_price", analytics::Text(product->GetReferencePrice()));
    return data;
}

Ref<Entity> EventConfigurationExtensions::GetCustomInfoPopup(const contracts::IEventConfiguration& config) {
    return config.CustomInfoPopupType() == contracts::EventPopupType::CustomPopup ? config.CustomInfoPopup() : nullptr;
}

ui::LocalizationKey EventConfigurationExtensions::GetTooltipLocalization(contracts::IEventConfiguration& config,
                                                                         const contracts::IEvent& ev) {
    if (!ev.GetAvatarReward(&EventFrameworkExtensions::IsAvatar))
        if (auto key = config.GetEventTooltipNoAvatarLocalization(); !key.Value.empty()) return key;
    return config.GetEventTooltipLocalization();
}

}  // namespace game::assets
