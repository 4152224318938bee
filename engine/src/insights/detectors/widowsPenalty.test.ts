/*
 * Runs the widow's penalty detector on a retired couple, which each test changes through a
 * scenario patch. The tests read the wording and the evidence years of the card, measure what the
 * previewed conversions bring, and list cases in which no card may appear. The expected years
 * follow from the couple's fixed lifespans.
 */
import '../../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { RETIRED_HOUSEHOLDS } from '../../projection/testing/retiredHouseholds.ts';
import { applyScenarioPatch } from '../../scenarios/applyScenario.ts';
import { contextOf, previewed } from '../testing/screened.ts';
import { widowsPenalty } from './widowsPenalty.ts';

/** Ben lives to 2049, Cleo to 2056. Both have IRAs. */
function coupleWith(changes: JsonRecord) {
  const changed = applyScenarioPatch(RETIRED_HOUSEHOLDS.couple, changes);
  // A patch that does not apply must stop the test; otherwise a mistake in the changes could pass
  // for a plan without a finding.
  if (!changed.ok) throw new Error(changed.issues.join('\n'));
  return contextOf(changed.plan);
}

test('a widow pays more on the same income, and conversions before that leave more', () => {
  const ctx = coupleWith({});
  const card = widowsPenalty.screen(ctx);
  expect(card?.rationale).toMatch(
    /^When one spouse passes away \(projected in 2049\), the survivor files as Single from 2050\. On the survivor's projected income in 2050, .* about \$8,\d{3} more/,
  );
  expect(card?.rationale).toMatch(/surcharge tier in 2050 and 2051: Form SSA-44/);
  // These are the start year, the last joint year, the first survivor year and the year of the
  // bracket jump. The last two agree because this survivor files as single at once.
  expect(card?.evidence.map(({ year }) => year)).toEqual([2026, 2049, 2050, 2050]);
  const { evaluation } = previewed(widowsPenalty, ctx);
  expect(evaluation.deltas.endingAfterTaxEstate).toBeGreaterThan(100_000);
  expect(evaluation.deltas.lifetimeTax).toBeLessThan(-100_000);
});

test('a couple without Roth IRAs is shown what it could convert into new ones', () => {
  const accounts = RETIRED_HOUSEHOLDS.couple.accounts.filter(({ type }) => type !== 'roth');
  const { evaluation } = previewed(widowsPenalty, coupleWith({ accounts }));
  expect(evaluation.candidateSummary.lifetimeRothConversions).toBeGreaterThan(100_000);
});

// The last joint year is 2049, so the two years are 2050 and 2051.
test('a widow with a child at home keeps the joint tables for two years', () => {
  const card = widowsPenalty.screen(coupleWith({ household: { hasQualifyingDependent: true } }));
  expect(card?.rationale).toContain('(joint tables) through 2051, then as Single from 2052.');
});

test('whoever has Medicare look at the new income is not told to', () => {
  const healthcare = { ssa44: { survivorYears: true, retirementYears: false } };
  const card = widowsPenalty.screen(coupleWith({ expenses: { healthcare } }));
  expect(card?.rationale).not.toContain('SSA-44');
});

/**
 * Born in 1962 with a planning age of 87, both live to 2049, so no year has exactly one of them
 * alive.
 */
const together = ['ben', 'cleo'].map((id, index) => ({
  ...RETIRED_HOUSEHOLDS.couple.household.people[index],
  id,
  dob: '1962-06-20',
  longevity: { planningAge: 87, source: 'manual' },
}));

const small = RETIRED_HOUSEHOLDS.couple.accounts.map((account) => ({
  ...account,
  balance: 20_000,
}));

// The manual mode alone counts as planning conversions, even with an empty list.
test.each<[string, JsonRecord]>([
  [
    'conversions are planned',
    { strategies: { rothConversion: { mode: 'manual', conversions: [] } } },
  ],
  ['there is little to convert', { accounts: small }],
  ['nobody is left alone', { household: { people: together } }],
])('no card where %s', (_, changes) => {
  expect(widowsPenalty.screen(coupleWith(changes))).toBeNull();
});
