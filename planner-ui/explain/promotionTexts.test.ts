import { expect, test } from 'vitest';
import {
  promotedScheduleApplyHint,
  promotedScheduleRepricedNote,
  promotionIraFactsGapNote,
  retirementActionReadinessVetoExplanation,
} from './promotionTexts.ts';

test('counts and lists in the words of a sentence', () => {
  const totals = { aggregateTotal: '$9', namedTotal: '$8' };
  expect(promotedScheduleRepricedNote({ aggregateYearCount: 1, ...totals })).toContain(
    'converts $9 across 1 year; this one converts $8.',
  );
  expect(promotedScheduleRepricedNote({ aggregateYearCount: 0, ...totals })).toContain('0 years;');
  expect(promotedScheduleApplyHint(3)).toMatch(/^Apply installs 3 named conversions on your plan,/);
  expect(promotionIraFactsGapNote(['A'])).toMatch(/on record for A\. .* so this account cannot /);
  expect(promotionIraFactsGapNote(['A', 'B', 'C'])).toMatch(/ A, B, and C\. .* these accounts /);
  expect(() => promotionIraFactsGapNote([])).toThrow(RangeError);
});

test('a withheld winner says what became of naming its accounts', () => {
  const veto = { vetoedWinnerSource: 'candidate', vetoedCandidateLabel: null } as const;
  expect(retirementActionReadinessVetoExplanation(veto)).toMatch(
    /^The calculated candidate cleared .* until those account identities are allocated\.$/,
  );
  expect(retirementActionReadinessVetoExplanation(veto, { outcome: 'equivalent' })).toMatch(
    /allocated\.$/,
  );
  expect(retirementActionReadinessVetoExplanation(veto, { outcome: 'notPromoted' })).toMatch(
    /allocated\. The people, .* could not be named from what the plan records\.$/,
  );
});
