/*
 * Answers questions about the game parameters from one shared record, m_data, and can replace that
 * record with one read from a JSON file. The price of extra moves passes through the out-of-moves
 * progression, and both booster getters share one lookup and one size conversion. Every getter
 * reads m_data at the moment of the call, so the same question may get another answer after a
 * load.
 */
#include "shared/parameters/GameParametersBase.h"

#include "engine/core/Game.h"
#include "framework/data/JsonExport.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/progression/RewardRules.h"

namespace game::parameters {

// Returns a copy. A record without this group yields the defaults, in which both progressions are
// disabled, so callers need no check of their own.
OutOfMovesProgressionParameters GameParametersBase::GetOutofMovesProgressionParameters() const {
    auto& progression = m_data->OutOfMovesProgressionParameters;
    return progression ? *progression : parameters::OutOfMovesProgressionParameters();
}

// The increase is added to the base price and does not build up over purchases. With a base of 100
// and increases of 0 and 50, counts 0, 1 and 5 cost 100, 150 and 150.
int GameParametersBase::ExtraMovesPurchasePrice(int extraMovesPurchasesThisAttempt) const {
    auto modifier = GetOutofMovesProgressionParameters().GetOomOfferModifier(extraMovesPurchasesThisAttempt);
    return m_data->extraMovesPrice + modifier.priceIncrease;
}

// The first product with the ID wins if there are duplicates. The result is a copy, so it outlasts
// a replacement of the record; an unknown ID gives an empty optional.
std::optional<IngameProduct> GameParametersBase::GetIngameProduct(const std::string& id) const {
    for (auto& product : m_data->ingameProducts)
        if (product.productID == id) return product;
    return {};
}

int GameParametersBase::GetPlayerXpRequiredForNextLevelUp(int currentPlayerLevel) const {
    return progression::XpForNextLevel(m_data->playerXpThresholds, currentPlayerLevel);
}

int GameParametersBase::ConvertBoosterSizeToMatchSize(int boosterSize) {
    if (boosterSize == 0) return BoosterConstraints::NormalMatch;
    // Sizes other than 0 and 2 end up as medium, negative ones and those above 2 included.
    return boosterSize == 2 ? BoosterConstraints::BigMatch : BoosterConstraints::MediumMatch;
}

static int MatchSizeOf(const std::vector<int>& boosterSizes, records::PreLevelBoosterID boosterId) {
    // IDs count from 1 and the list from 0: ID 1 reads entry 0. ID 0 becomes -1 and, like an ID
    // beyond a short list, counts as a normal match.
    auto place = static_cast<int>(boosterId) - 1;
    if (place < 0 || place >= static_cast<int>(boosterSizes.size())) return BoosterConstraints::NormalMatch;
    return GameParametersBase::ConvertBoosterSizeToMatchSize(boosterSizes[static_cast<std::size_t>(place)]);
}

int GameParametersBase::GetPreLevelBoosterSizeAsMatchSize(records::PreLevelBoosterID boosterId) const {
    return MatchSizeOf(m_data->PreLevelBoosterLevels, boosterId);
}

int GameParametersBase::GetWinstreakBoosterSizeAsMatchSize(records::PreLevelBoosterID boosterId) const {
    return MatchSizeOf(m_data->WinStreakBoosterLevels, boosterId);
}

FileResult GameParametersBase::SaveAsJson(const std::string& filePath) const {
    return data::JsonExport::Export(*m_data, filePath, /*prettyPrint=*/true, /*sortKeys=*/false);
}

bool GameParametersBase::LoadFromJson(const std::string& filePath) {
    auto file = Files::Read(filePath);
    try {
        // Throwing here sends an unreadable file down the same path as malformed JSON: one log
        // entry and false.
        if (!file) throw Error(file.message);
        // Reading fills a fresh record, and m_data changes only once that has succeeded. Reading
        // straight into m_data could leave it half overwritten after an error.
        auto read = New<GameParameterData>();
        ReadJson(Json::Parse(file.text), *read);
        m_data = read;
        return true;
    } catch (const Error& e) {
        LogError("the game parameters stay as they are: " + std::string(e.what()));
        return false;
    }
}

}  // namespace game::parameters
