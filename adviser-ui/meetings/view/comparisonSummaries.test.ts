import { expect, test } from 'vitest';
import type { AnnualComparisonRow } from '#engine/compare/annualRows.ts';
import { buildMeetingActions, meetingTimelineRows } from './comparisonSummaries.ts';

test.each([
  [10, [0, 1, 2, 3, 4, 5, 6, 7, 8, 9]],
  [11, [0, 5, 10]],
  [12, [0, 5, 10, 11]],
  [46, [0, 5, 10, 15, 20, 25, 30, 35, 40, 45]],
  [47, [0, 5, 10, 15, 20, 25, 30, 35, 40, 46]],
  [60, [0, 5, 10, 15, 20, 25, 30, 35, 40, 59]],
])('%d years become a few, with the first and the last', (count, places) => {
  const rows = Array.from({ length: count }, (_, place) => ({ year: 2026 + place }));
  const milestones = meetingTimelineRows(rows as unknown as AnnualComparisonRow[]);
  expect(milestones.map(({ year }) => year - 2026)).toEqual(places);
});

const same = { baseline: 0, proposal: 0, delta: 0 };
const nothing = {
  spending: { totalShortfall: same },
  headline: { lifetimeTaxesAndPenalties: same, depletionYear: { ...same, proposal: null } },
  irmaa: { surcharge: same },
} as unknown as Parameters<typeof buildMeetingActions>[1];
const card = { operationPaths: [] };

test('what is worth following up is said, and else that nothing is', () => {
  const NOTHING =
    'No modeled follow-up is flagged for this comparison; review the drill-down before recording a decision.';
  expect(buildMeetingActions(card, null, null)).toEqual([NOTHING]);
  const unsure = { proposalConverged: false, proposalSustainsCurrentBase: false };
  expect(buildMeetingActions(card, nothing, unsure)).toEqual([NOTHING]);
  expect(buildMeetingActions(card, nothing, { ...unsure, proposalConverged: true })).toEqual([
    'Revisit base spending because the modeled proposal capacity is below the current target.',
  ]);
  expect(buildMeetingActions({ operationPaths: ['/a'] }, null, null)).toEqual([
    'Review 1 changed input path.',
  ]);
  const worse = {
    spending: { totalShortfall: { ...same, proposal: 1 } },
    headline: {
      lifetimeTaxesAndPenalties: { ...same, delta: 0.001 },
      depletionYear: { ...same, proposal: 2046 },
    },
    irmaa: { surcharge: { ...same, delta: -1 } },
  } as unknown as typeof nothing;
  expect(buildMeetingActions(card, worse, null, ['/a', '/b'])).toEqual([
    'Review 2 changed input paths.',
    'Review the proposal years with funded-spending shortfalls.',
    'Discuss the proposal depletion year and the assumptions driving it.',
    'Review the lifetime tax-and-penalty change shown in the comparison.',
    'Review the modeled Medicare surcharge change.',
  ]);
});
