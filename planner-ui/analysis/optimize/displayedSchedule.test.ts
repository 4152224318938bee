import { expect, test } from 'vitest';
import type { TrimmedTournament } from '#engine/optimizer/types/answer.ts';
import {
  buildOptimizeChartRows,
  displayedCleanedConversions,
  displayedScheduleAlreadyExecuted,
} from './displayedSchedule.ts';

const nothingWon = {
  winnerSource: 'none',
  winnerConversions: [],
  searchRefined: false,
  retirementActionReadinessVeto: null,
} as Partial<TrimmedTournament> as TrimmedTournament;
const conversions = [
  { year: 2028, amount: 10_000 },
  { year: 2029, amount: 0.5 },
];
const solverVeto = {
  vetoedWinnerSource: 'milp',
  vetoedConversions: conversions,
} as unknown as NonNullable<TrimmedTournament['retirementActionReadinessVeto']>;

test('shows a schedule that only lacks its names, and what became of it', () => {
  expect(displayedCleanedConversions(null)).toEqual([]);
  expect(displayedCleanedConversions(nothingWon)).toEqual([]);
  const withheld = { ...nothingWon, retirementActionReadinessVeto: solverVeto };
  const shown = displayedCleanedConversions(withheld);
  expect(shown).toEqual(conversions);
  const rows = (isExecuted: boolean) =>
    buildOptimizeChartRows({
      schedule: { conversions: [{ year: 2027, amount: 5_000 }] },
      recommendedConversions: shown,
      postProcessed: {
        cleanedExecutionByYear: [
          { year: 2028, rothConversion: 9_000 },
          { year: 2030, rothConversion: 1 },
        ],
      },
      displayedScheduleAlreadyExecuted: isExecuted,
    });
  expect(rows(displayedScheduleAlreadyExecuted(withheld))).toEqual([
    { year: 2027, requested: 5_000, cleaned: 0, executed: 0 },
    { year: 2028, requested: 0, cleaned: 10_000, executed: 9_000 },
    { year: 2029, requested: 0, cleaned: 1, executed: 0 },
  ]);
  expect(rows(true).map(({ executed }) => executed)).toEqual([0, 10_000, 1]);
});

test('knows which schedules a projection has carried out', () => {
  const isExecuted = (tournament: Partial<TrimmedTournament>) =>
    displayedScheduleAlreadyExecuted({ ...nothingWon, ...tournament });
  expect(isExecuted({ winnerSource: 'candidate' })).toBe(true);
  expect(isExecuted({ winnerSource: 'milp' })).toBe(false);
  expect(isExecuted({ winnerSource: 'milp', searchRefined: true })).toBe(true);
  expect(isExecuted({ retirementActionReadinessVeto: solverVeto })).toBe(false);
});
