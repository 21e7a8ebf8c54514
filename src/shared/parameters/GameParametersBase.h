// GameParametersBase: where everybody reads the game parameters.
//   Inject<parameters::GameParametersBase> m_gameParameters;
//   if (m_gameParameters->Data()->moveQualityTracking) ...
// The whole record is replaced when a remote configuration arrives: keep no value of it across frames.
#pragma once
#include "engine/files/Files.h"
#include "engine/scene/Assets.h"
#include "shared/parameters/GameParameterData.h"

namespace game::parameters {

class GameParametersBase : public ConfigAsset {
public:
    using IngameProduct = parameters::IngameProduct;

    void Describe(Fields& f) override { f("m_data", m_data); }

    Ref<const GameParameterData> Data() const { return m_data; }  // It is never null.

    void SetData(const Ref<GameParameterData>& data) { m_data = data ? data : New<GameParameterData>(); }

    int ExtraMovesAmount() const { return m_data->extraMovesAmount; }

    int ExtraMovesPurchaseAmount() const { return m_data->extraMovesPurchaseAmount; }

    int SecondsToLifeRefill() const { return m_data->secondsToLifeRefill; }

    int MaxLives() const { return m_data->maxLives; }

    int PlayerXpFromLevelComplete() const { return m_data->playerXpFromLevelComplete; }

    std::string ServerUrl() const { return m_data->serverUrl; }

    bool UseNewShop() const { return m_data->UseNewShop; }

    bool UseGridInShop() const { return m_data->UseGridInShop; }

    int ExtraMovesPurchasePrice(int extraMovesPurchasesThisAttempt) const;  // In coins.
    parameters::OutOfMovesProgressionParameters GetOutofMovesProgressionParameters() const;
    std::optional<parameters::IngameProduct> GetIngameProduct(const std::string& id) const;
    int GetPlayerXpRequiredForNextLevelUp(int currentPlayerLevel) const;  // The sum since the first level.

    // The size of the group that forms such a booster.
    int GetPreLevelBoosterSizeAsMatchSize(records::PreLevelBoosterID boosterId) const;
    int GetWinstreakBoosterSizeAsMatchSize(records::PreLevelBoosterID boosterId) const;
    static int ConvertBoosterSizeToMatchSize(int boosterSize);

    // For designers.
    [[nodiscard]] FileResult SaveAsJson(const std::string& filePath) const;
    // If it fails, the log says why, and nothing changes.
    [[nodiscard]] bool LoadFromJson(const std::string& filePath);

private:
    Ref<GameParameterData> m_data = New<GameParameterData>();
};

}  // namespace game::parameters
