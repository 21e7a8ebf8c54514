// The base of the kinds in which the members of a team add up their points. Points stay with the team that they were
// won for. Made-up members score by the clock, with the settings in the schedule's "madeUpMembers".
#pragma once
#include "backend/events/Calendar.h"

namespace game::backend {

class TeamEventKind : public EventKind {
public:
    bool IsOffered(Call& call) const override;
    bool TakesScore(PlayerEvent& event) const override;
    void OnScore(PlayerEvent& event, int points) const override;
    void OnRestored(PlayerEvent& event) const override;
    bool WasPlayed(PlayerEvent& event) const override;
    void Conclude(PlayerEvent& event) const final;
    void Reopen(PlayerEvent& event) const final;
    void Decorate(PlayerEvent& event, Json& record) const override;
    // A team mate who was offline may bring points when the player has already been paid.
    void OnPast(PlayerEvent& event) const final;

protected:
    std::string TeamOf(PlayerEvent& event) const;        // The team for which the caller counts, or an empty text.
    std::string TeamOfPoints(PlayerEvent& event) const;  // The team for which points are being added.
    static Json ScoresOf(PlayerEvent& event, const std::string& team);   // It has "totalScore" and "playerScores".
    static int RankOfCaller(PlayerEvent& event, const Json& standings);  // It counts from 0, and is -1 without points.

    // The members that are added to the record. They are fixed at the end.
    virtual Json Standings(PlayerEvent& event) const { return ScoresOf(event, TeamOf(event)); }

    virtual bool CanWin(PlayerEvent&, const std::string& /*team*/, const Json& /*scores*/) const { return true; }

    virtual void GrantRewards(PlayerEvent& event, const Json& standings) const = 0;

    // What is still missing since the team's total has risen after the end.
    virtual Bundle LateRewards(PlayerEvent& event, int paidTotal, int total) const = 0;
};

}  // namespace game::backend
