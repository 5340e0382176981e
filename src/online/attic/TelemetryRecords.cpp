/*
 * Ties the members of the telemetry records to the names they bear in JSON. A battle session is
 * the root: it holds the actions in a list, and the final stats, the outcome and the gold
 * breakdown as optional parts, each with a description of its own here. Two constructors do more
 * than that: one stamps trap analytics with the present time, the other grades a placement hint.
 */
#include "online/attic/TelemetryRecords.h"

#include "engine/core/Fields.h"
#include "profile/UtcTime.h"

// Type and time are described without an exception, the rest is left out at its default. A reader
// must therefore take a missing name for the default: an action at row 0, column 4 has a c but no
// r.
void BuildAction::Describe(Fields& field)
{
    field("a", &BuildAction::ActionType);
    field("t", &BuildAction::Timestamp);
    field("r", &BuildAction::Row).LeftOutAtDefault();
    field("c", &BuildAction::Col).LeftOutAtDefault();
    field("tt", &BuildAction::TrapType).LeftOutAtDefault();
    field("d", &BuildAction::Direction).LeftOutAtDefault();
    field("ct", &BuildAction::ConsumableType).LeftOutAtDefault();
    field("rr", &BuildAction::RallyPointRow).LeftOutAtDefault();
    field("rc", &BuildAction::RallyPointCol).LeftOutAtDefault();
}

// The gold values are a bare list, so only their position tells the parts apart. It has to match
// the order in which GoldBreakdown fills them in the collector.
void StartingGoldBreakdown::Describe(Fields& field)
{
    field("goldValues", &StartingGoldBreakdown::GoldValues);
    field("permanentBonusMultiplier", &StartingGoldBreakdown::PermanentBonusMultiplier);
}

// Any of these names may be missing, even the row. The platform's number is called f here, whereas
// a build action carries it under rc.
void BattleFinalStats::TrapStat::Describe(Fields& field)
{
    field("r", &TrapStat::Row).LeftOutAtDefault();
    field("c", &TrapStat::Col).LeftOutAtDefault();
    field("f", &TrapStat::FieldIndex).LeftOutAtDefault();
    field("tt", &TrapStat::TrapType).LeftOutAtDefault();
    field("d", &TrapStat::Direction).LeftOutAtDefault();
    field("dd", &TrapStat::Damage).LeftOutAtDefault();
}

void BattleFinalStats::Describe(Fields& field)
{
    field("damageDealt", &BattleFinalStats::DamageDealt);
    field("enemiesKilled", &BattleFinalStats::EnemiesKilled);
    field("maxCombo", &BattleFinalStats::MaxCombo);
    field("goldSpent", &BattleFinalStats::GoldSpent);
    field("remainGold", &BattleFinalStats::RemainGold);
    field("lifeRemaining", &BattleFinalStats::LifeRemaining);
    field("battleDuration", &BattleFinalStats::BattleDuration);
    // Stays empty when no trap has dealt damage.
    field("dt", &BattleFinalStats::MostDamageDealtTrap);
}

void BattleOutcome::Describe(Fields& field)
{
    // Tells the ending too: above 0 is a victory, 0 a defeat, and -1 a battle that was given up.
    field("gemsEarned", &BattleOutcome::GemsEarned);
    field("experienceGained", &BattleOutcome::ExperienceGained);
    field("isPersonalBest", &BattleOutcome::IsPersonalBest);
    field("endlessWave", &BattleOutcome::EndlessWave);
}

void TelemetryBattleSession::Describe(Fields& field)
{
    using Session = TelemetryBattleSession;
    field("sessionId", &Session::SessionId);
    field("slotIndex", &Session::SlotIndex);
    field("telemetryId", &Session::TelemetryId);
    field("profileUUID", &Session::ProfileUUID);
    field("stageId", &Session::StageId);
    field("expMultiplier", &Session::EXPMultiplier);
    field("playerLevel", &Session::PlayerLevel);
    field("ascensionCount", &Session::AscensionCount);
    field("playerActions", &Session::PlayerActions);
    field("finalStats", &Session::FinalStats);
    // The name in JSON differs from the member's, so renaming the member must not touch this
    // string.
    field("battleResult", &Session::Outcome);
    field("runesUsed", &Session::RunesUsed);
    field("sigilsUsed", &Session::SigilsUsed);
    field("masteryLevels", &Session::MasteryLevels);
    field("equippedTraps", &Session::EquippedTraps);
    field("activeCharms", &Session::ActiveCharms);
    field("trapTraits", &Session::TrapTraits);
    field("startingGoldBreakdown", &Session::StartingGoldBreakdown);
    field("schemaVersion", &Session::SchemaVersion);
}

// Short names hold only within their own record: rr is a relic here but the row of a rally point
// in an action, and d is a defeat here but a direction there.
void TelemetryRoguelikeStageInfo::Describe(Fields& field)
{
    using Stage = TelemetryRoguelikeStageInfo;
    field("si", &Stage::StageIndex);
    field("suid", &Stage::StageUniqueID);
    field("ss", &Stage::StageSeed);
    field("h", &Stage::IsHardMode);
    field("dr", &Stage::DifficultyRunes);
    field("dsf", &Stage::DifficultySoulFragments);
    field("exp", &Stage::EXP);
    field("gem", &Stage::Gem);
    field("rsf", &Stage::RewardSoulFragments);
    field("rr", &Stage::RewardRelicIndex);
    field("rr2", &Stage::RewardRelicIndex2);
    field("rt", &Stage::RewardTrap);
    field("rct", &Stage::RewardCharmTrapType);
    field("rci", &Stage::RewardCharmIndex);
    field("d", &Stage::IsDefeated);
}

// A new record thus begins with a real time in its text instead of an empty one.
TelemetryTrapAnalytics::TelemetryTrapAnalytics() : LastUpdated(UtcTime::Now().Text()) {}

void TelemetryTrapAnalytics::Describe(Fields& field)
{
    using Analytics = TelemetryTrapAnalytics;
    field("trapType", &Analytics::TrapType);
    field("totalPlacements", &Analytics::TotalPlacements);
    field("totalVictoriesWithTrap", &Analytics::TotalVictoriesWithTrap);
    field("winRateWithTrap", &Analytics::WinRateWithTrap);
    field("averageDamagePerPlacement", &Analytics::AverageDamagePerPlacement);
    field("averageGoldCostPerPlacement", &Analytics::AverageGoldCostPerPlacement);
    field("mostCommonPositions", &Analytics::MostCommonPositions);
    field("bestPerformingStages", &Analytics::BestPerformingStages);
    field("lastUpdated", &Analytics::LastUpdated);
}

TrapPlacementHint::TrapPlacementHint(Cell position, ::TrapType type, float successRate,
                                     float averageScore, int sampleSize)
    : Position(position), TrapType(type), SuccessRate(successRate), AverageScore(averageScore),
      SampleSize(sampleSize)
{
    using enum HintStrength;
    // Rate and sample size must both suffice, and the highest grade is tried first. A rate of 0.9
    // from 30 samples misses Strong for want of 50 and becomes Medium; 0.9 from 9 samples is None,
    // and 0.55 from 200 is Weak.
    RecommendationStrength = successRate >= 0.8f && sampleSize >= 50   ? Strong
                             : successRate >= 0.6f && sampleSize >= 20 ? Medium
                             : successRate >= 0.5f && sampleSize >= 10 ? Weak
                                                                       : None;
}

void TrapPlacementHint::Describe(Fields& field)
{
    field("position", &TrapPlacementHint::Position);
    field("trapType", &TrapPlacementHint::TrapType);
    field("successRate", &TrapPlacementHint::SuccessRate);
    field("averageScore", &TrapPlacementHint::AverageScore);
    field("sampleSize", &TrapPlacementHint::SampleSize);
    // Only the constructor with values grades a hint. One made by default has None here until
    // somebody sets it.
    field("recommendationStrength", &TrapPlacementHint::RecommendationStrength);
}
