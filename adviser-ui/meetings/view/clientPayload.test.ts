/*
 * Checks that the payload for the client's display passes the bridge's sanitizer unchanged, is
 * withheld while figures are missing, and carries no amounts in its map. The comparison comes from
 * the real engine on an example plan, while capacity and risk are small fixed results. `payloadOf`
 * joins them, and each test replaces just the phase, map flag or name that it is about.
 */
import { expect, test } from 'vitest';
import { compareScenarioPlans } from '#engine/compare/compareScenarioPlans.ts';
import type { SpendingCapacityComparison } from '#engine/compare/spendingCapacity.ts';
import type { Plan } from '#engine/model/plan.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { EXAMPLE_PLANS } from '#planner-ui/examples/examplePlans.ts';
import { exampleOf } from '#planner-ui/examples/testing/exampleOf.ts';
import { MAX_TEXT, sanitizeClientPresentationPayload } from '#window-bridge/presentationPayload.ts';
import { samplePayload } from '#window-bridge/testing/samplePayload.ts';
import type { CalculationPhase } from './calculationPhase.ts';
import {
  clientPresentationPayload,
  presentationHouseholdMapFromPlan,
  unpricedCreditCell,
} from './clientPayload.ts';
import { meetingMonteCarloRuns, riskRunView } from './riskTexts.ts';
import type { MeetingPhases } from './useMeetingFigures.ts';

const baselinePlan = exampleOf('example-couple');
/**
 * Differs from the baseline in the state alone, so the State fact has something to show while
 * filing status and spending policy stay equal.
 */
const plan: Plan = {
  ...baselinePlan,
  household: { ...baselinePlan.household, state: 'FL' },
};
const startYear = 2026;
/**
 * Used both for the provenance of the risk result and for the risk view, so that the two describe
 * the same runs.
 */
const runPlans = {
  baseline: { plan: baselinePlan, startYear },
  proposal: { plan, startYear },
};
/**
 * The proposal's search is marked as unfinished, which is why its amount and the change are
 * expected with "≥".
 */
const capacity = {
  maxBaseAnnual: { baseline: 118_000, proposal: 107_000, delta: -11_000 },
  baselineConverged: true,
  proposalConverged: false,
  baselineAcaGrossPremiumYears: [],
  proposalAcaGrossPremiumYears: [],
  baselineAcaGrossPremiumDirection: null,
  proposalAcaGrossPremiumDirection: 'conservative',
} as unknown as SpendingCapacityComparison;

/**
 * Wraps a value as a finished phase from the cache, for which the elapsed time is 0.
 */
const current = <Value>(value: Value): CalculationPhase<Value> => ({
  status: 'current',
  value,
  error: null,
  elapsedMs: 0,
  source: 'cache',
});
const phases: MeetingPhases = {
  comparison: current(
    compareScenarioPlans(baselinePlan, plan, { startYear, taxCalculatorForPlan: taxCalculatorFor }),
  ),
  capacity: current(capacity),
  risk: current({
    provenance: meetingMonteCarloRuns(runPlans),
    successRate: { baseline: 0.91, proposal: 0.84, delta: -0.07 },
  }),
};
/**
 * By default all phases are finished and the map is left out.
 */
const payloadOf = (changes: Partial<MeetingPhases> = {}, hasMap = false, name = 'The Lees') =>
  clientPresentationPayload(
    { client: { id: 'lee', name }, baselinePlan },
    { label: 'Move', description: 'To Tampa.', plan },
    { ...phases, ...changes },
    (runs) => riskRunView(runs, runPlans),
    hasMap,
  );

test('a client sees texts, and nothing that the desktop would have to take out', () => {
  const payload = payloadOf();
  // Strict equality also fails if the sanitizer shortens a text or drops a field, so the builder
  // has to deliver what the bridge accepts.
  expect(sanitizeClientPresentationPayload(payload)).toStrictEqual(payload);
  expect(payload).not.toHaveProperty('householdMap');
  expect(payload).toMatchObject({
    freshness: samplePayload.freshness,
    householdFacts: [
      { label: 'State', proposal: 'Florida', change: '—' },
      { label: 'Filing status', baseline: 'Married filing jointly' },
      { label: 'Spending policy' },
    ],
    capacity: [{ baseline: '$118,000', proposal: '≥ $107,000', change: '≥ −$11,000' }],
    risk: [{ label: 'Success rate', baseline: '91%', proposal: '84%', change: '−7 points' }],
  });
});

test('there is no payload until every figure is known', () => {
  // The null value is what withholds the payload. The status is changed too, so that the phase is
  // a consistent one.
  const running = { ...current(null), status: 'running', source: null } as const;
  // Replaces one phase at a time while the other two stay finished, which shows that each of them
  // is required.
  for (const phase of ['comparison', 'capacity', 'risk']) {
    expect(payloadOf({ [phase]: running })).toBeNull();
  }
});

test('years without a counted credit have a row of their own', () => {
  const unpriced = { ...capacity, proposalAcaGrossPremiumYears: [2027, 2028, 2029, 2031] };
  // Index 1, because the capacity row itself comes first. The baseline has no such years and gets
  // a dash.
  expect(payloadOf({ capacity: current(unpriced) })?.capacity[1]).toEqual({
    label: 'Premium tax credit',
    baseline: '—',
    proposal: 'Not counted in 2027 to 2029 and 2031; capacity likely understated',
    change: '—',
  });
  // Every other year from 2027 to 2065 leaves no runs to merge, so the list is too long for a
  // cell.
  const scattered = Array.from({ length: 20 }, (_, index) => 2027 + 2 * index);
  // The extra 2027 makes 21 entries, but the summary counts 20 different years.
  expect(unpricedCreditCell([...scattered, 2027], 'uncertain')).toBe(
    'Not counted in 20 years from 2027 to 2065; capacity could be higher or lower',
  );
});

test('every example’s map is accepted as it is, whatever its things are called', () => {
  const [first, ...others] = plan.accounts;
  if (!first) throw new Error('The couple has accounts');
  // Combines a control character with a name longer than the limit, so both have to be dealt with
  // before the sanitizer sees the label.
  const strange = { ...first, name: `Joint\u000baccount ${'x'.repeat(MAX_TEXT)}` };
  const plans = [
    { ...plan, accounts: [strange, ...others] },
    ...EXAMPLE_PLANS.map((example) => example.build()),
  ];
  for (const mapped of plans) {
    const householdMap = presentationHouseholdMapFromPlan(mapped);
    const accepted = sanitizeClientPresentationPayload({ ...samplePayload, householdMap });
    expect(accepted?.householdMap, mapped.name).toStrictEqual(householdMap);
    // Looks for a dollar sign followed by a digit anywhere in the map, labels and relations
    // included.
    expect(JSON.stringify(householdMap)).not.toMatch(/\$\d/);
  }
  // A control character in the client's name must not cost the payload its map.
  expect(sanitizeClientPresentationPayload(payloadOf({}, true, 'The\u0007Lees'))).toHaveProperty(
    'householdMap.nodes',
  );
});
