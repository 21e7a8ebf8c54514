/*
 * Finds sprites in lists read from a configuration asset, and asks injected services first for
 * kinds of item that have their own pictures. The overloads for a reward or a stack unpack it and
 * end in the one with type and id, which tries pass tokens, then the special types, then the item
 * list. Shop lookups join the same path, except that power-ups are first sought in a list of their
 * own.
 */
#include "meta/economy/ShopSpriteMapping.h"

#include <charconv>

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/inventory/ItemRow.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::economy {

using records::ItemType;
using Definition = ShopSpriteMapping::IdSpriteDefinition;

void ShopSpriteMapping::IdSprite::Describe(Fields& f) { STORED(id, sprite); }

void ShopSpriteMapping::IdSpriteDefinition::Describe(Fields& f) {
    IdSprite::Describe(f);
    STORED(type);
}

void ShopSpriteMapping::ItemDefinition::Describe(Fields& f) {
    IdSpriteDefinition::Describe(f);
    // A temporary takes the remaining fields of the row, so their values are not kept in this
    // definition.
    inventory::ItemRow().Describe(f);
}

void ShopSpriteMapping::IdSpriteTuple::Describe(Fields& f) {
    IdSprite::Describe(f);
    STORED(secondary);
}

void ShopSpriteMapping::Describe(Fields& f) {
    STORED(m_boxDefinitions, m_itemSprites, m_iapProductItemBackgrounds, m_powerUpShopSprites, m_wrapperSprites,
           m_coinStackSprites, m_coinStackSpritesNewShop);
}

// The order of a list matters: the first match wins, and no match gives null.
template <class List, class Matches> static Ref<Sprite> First(const List& list, Matches matches) {
    auto found = std::ranges::find_if(list, matches);
    return found == list.end() ? nullptr : found->sprite;
}

template <class List> static Ref<Sprite> WithId(const List& list, const std::string& id) {
    return First(list, [&](auto& entry) { return entry.id == id; });
}

static Ref<Sprite> WithType(const std::vector<Definition>& list, const std::string& type) {
    return First(list, [&](auto& entry) { return entry.type == type; });
}

Ref<Sprite> ShopSpriteMapping::GetPassTokenSprite(const std::string& itemId, int amount) const {
    // Null tells the callers to go on with their other sources. It is also the answer when the
    // optional service is absent.
    if (!m_passTokenSprites || (itemId != "SeasonPassToken" && itemId != "NimbraPassToken")) return nullptr;
    return m_passTokenSprites->GetSeasonPassTokenRewardSprite(itemId, amount);
}

Ref<Sprite> ShopSpriteMapping::GetItemSprite(const std::string& itemId, int amount) {
    if (itemId.empty()) return nullptr;
    auto token = GetPassTokenSprite(itemId, amount);
    // Without a type, the first entry with this id is taken, whatever its type.
    return token ? token : WithId(m_itemSprites, itemId);
}

Ref<Sprite> ShopSpriteMapping::GetItemSprite(const std::string& type, const std::string& itemId, int amount,
                                             bool checkSuperBomb) {
    // Pass tokens are recognized by id alone, so this comes before the branches on type.
    if (auto token = GetPassTokenSprite(itemId, amount)) return token;
    // An envelope never reaches the item list: without the album's service the result is null.
    if (type == ToString(ItemType::Envelope)) return m_albumAssets ? m_albumAssets->GetEnvelopeSprite(itemId) : nullptr;
    if (type == ToString(ItemType::PreLevelBooster)) return GetPreLevelBoosterSprite(itemId);
    // Only the third unlimited booster can have a special icon, and only if the caller asks for
    // it. A null icon falls through to the ordinary sprite in the list.
    if (checkSuperBomb && type == ToString(ItemType::Timed) && itemId == records::InventoryStrings::UnlimitedBooster3)
        if (auto bomb = m_boosterSkinHandler->GetUnlimitedGuskIcon()) return bomb;
    return First(m_itemSprites, [&](auto& entry) { return entry.type == type && entry.id == itemId; });
}

Ref<Sprite> ShopSpriteMapping::GetItemSprite(const Ref<records::IRewardItem>& item) {
    if (!item) return nullptr;
    return GetItemSprite(ToString(item->ItemType()), item->ItemID(), item->Amount(), /*checkSuperBomb=*/false);
}

Ref<Sprite> ShopSpriteMapping::GetItemSprite(const records::InventoryItemStacked& item) {
    // The stack's count is passed on as the amount, which the pass token sprites receive along
    // with the id.
    return GetItemSprite(item.ItemType(), item.itemID, item.count, /*checkSuperBomb=*/false);
}

Ref<Sprite> ShopSpriteMapping::GetShopSprite(ItemType itemType, const std::string& itemId, int amount,
                                             bool checkSuperBomb) {
    // For power-ups, the amount and checkSuperBomb play no part.
    if (itemType == ItemType::PowerUp) return GetPowerUpShopSprite(itemId);
    return GetItemSprite(ToString(itemType), itemId, amount, checkSuperBomb);
}

Ref<Sprite> ShopSpriteMapping::GetPowerUpShopSprite(const std::string& itemId) {
    auto own = WithId(m_powerUpShopSprites, itemId);  // Only a picture that differs in the shop is listed there.
    return own ? own : GetItemSprite(ToString(ItemType::PowerUp), itemId, /*amount=*/1, /*checkSuperBomb=*/false);
}

Ref<Sprite> ShopSpriteMapping::GetPreLevelBoosterSprite(const std::string& itemId) {
    return m_boosterSkinHandler->GetBoosterShopIcon(itemId);
}

Ref<Sprite> ShopSpriteMapping::GetChestSprite(const std::string& type) const {
    // Matches the type of the entry and not its id.
    return WithType(m_boxDefinitions, type);
}

Ref<Sprite> ShopSpriteMapping::GetChestSprite(records::ChestType type) const { return GetChestSprite(ToString(type)); }

Ref<Sprite> ShopSpriteMapping::GetIAPProductItemBackground(const std::string& type) const {
    return WithType(m_iapProductItemBackgrounds, type);
}

Ref<Sprite> ShopSpriteMapping::GetCoinStackSprite(int amount, bool forceOldStyle) const {
    // Without game parameters the old stacks are used.
    bool newStyle = !forceOldStyle && m_gameParameters && m_gameParameters->UseNewShop();
    auto& stacks = newStyle ? m_coinStackSpritesNewShop : m_coinStackSprites;
    // The first stack that is large enough is the smallest one only because the ids ascend. With
    // ids 100, 500 and 1000, an amount of 300 gives the sprite of 500, and 5000 passes them all
    // and gets that of 1000 below.
    for (auto& stack : stacks) {
        int coins = 0;
        auto* end = stack.id.data() + stack.id.size();
        auto read = std::from_chars(stack.id.data(), end, coins);
        // The whole id must be a number that fits an int. An id such as "500x" stops the parser
        // before the end and is skipped.
        if (read.ec == std::errc() && read.ptr == end && coins >= amount) return stack.sprite;
    }
    return stacks.empty() ? nullptr : stacks.back().sprite;
}

std::pair<Ref<Sprite>, Ref<Sprite>> ShopSpriteMapping::GetWrapperSprite(const std::string& name) const {
    // Must come before the lookup, since the fallback takes the front of the list, which an empty
    // list does not have.
    if (m_wrapperSprites.empty()) return {};
    auto found = std::ranges::find(m_wrapperSprites, name, &IdSpriteTuple::id);
    auto& wrapper = found == m_wrapperSprites.end() ? m_wrapperSprites.front() : *found;
    return {wrapper.sprite, wrapper.secondary};
}

std::vector<std::string> ShopSpriteMapping::GetTypeIds(IdType idType) const {
    std::vector<std::string> types;
    // Only these two kinds have a list here; any other gives an empty result.
    if (idType != IdType::Box && idType != IdType::ProductItemBackground) return types;
    // Both lists have the same type, so the choice binds a reference and copies neither. Types
    // come in the order of the list, with duplicates kept.
    for (auto& entry : idType == IdType::Box ? m_boxDefinitions : m_iapProductItemBackgrounds)
        types.push_back(entry.type);
    return types;
}

CONFIG_ASSET(ShopSpriteMapping);

static void InstallShopSprites(Container& c) {
    // The instance comes from the loaded asset, because one built directly would have empty lists.
    c.TransientFrom<ShopSpriteMapping, bases::ShopSpriteMappingBase, contracts::IShopSpriteMapping>(
        [](Container&) { return Assets::Get<ShopSpriteMapping>("config/ShopSpriteMapping"); });
}

INSTALLER("App", InstallShopSprites);

}  // namespace game::economy
