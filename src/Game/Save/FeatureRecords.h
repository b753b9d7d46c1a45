// FeatureRecords: the record of every feature that saves something, for those who go through the whole
// GameState (saving, the repair of times). GameState itself only names them, so that a change of one rebuilds
// only who includes its header.
//
// A new one, here for races:
//
//     struct RaceRecord {                  // src/Game/Race/RaceRecord.h
//         int32_t won = 0;
//         double bestAt = 0;
//         FIELDS(won, bestAt)
//     };
//     struct RaceRecord;                   // GameState.h, at the top
//     std::shared_ptr<RaceRecord> race;    // there, once more at the end of its FIELDS
//     #include "Game/Race/RaceRecord.h"    // below
//     Game::Made(Game::S->race).won++;     // made at its first use, in older saves too
//
// A moment is a double. One that lies in the past, such as `bestAt`, has its name in PastTimes
// (Tables/RuleTables.cpp); all others count as deadlines when the clock is put right.
#pragma once
#include "Game/GameState.h"
