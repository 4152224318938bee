/*
 * Two catalogue entries are exported, each with a build function that makes its plan on demand.
 * Both plans start from the data in retiree, which takes the example id and the plan name. The
 * fixed plan passes that data straight to buildExamplePlan. The adaptive plan overrides part of
 * the expenses first, and the built result becomes the base from which a scenario patch is
 * computed. The scenario is then added and the whole plan is parsed again, so the order is build,
 * patch, parse.
 */
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { createScenarioPatch } from '#engine/scenarios/patch.ts';
import {
  acceptedExamplePlan,
  buildExamplePlan,
  type ExampleHousehold,
  exampleEntityId,
  parseExamplePlan,
} from '../createExamplePlan.ts';
import { EXAMPLE_FIXED_NOW_ISO } from '../exampleClock.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

// The examples in this file show one retiree in two plans: with a fixed budget, or with one that
// gives way when the savings run low.

export const fixedTargetSpending: ExampleEntry = {
  id: 'fixed-target-spending',
  title: 'A budget that stays fixed',
  teaches:
    'Riley is 63 and retired. The plan pays a set budget every year, and a new roof, a trip and a ' +
    'family gift in the years chosen for them, however the markets have done.',
  learnSlug: 'example-fixed-target-spending',
  lookFor:
    'Run Monte Carlo, which plays the plan through many possible markets, and compare the result ' +
    'with "A budget that adapts to the markets".',
  build: buildFixedTargetSpending,
};

/**
 * The build member holds the function itself, so loading the module makes no plan. Function
 * declarations are hoisted, which is why it can be named here above its body.
 */
export const guardrailsFlexGoals: ExampleEntry = {
  id: 'guardrails-flex-goals',
  title: 'A budget that adapts to the markets',
  teaches:
    'Riley is 63, retired, and has sorted the budget into what is essential and what can wait. ' +
    'When a year would take too much out of the savings, the plan cuts what can wait and moves or ' +
    'skips wishes such as a trip. Such limits are known as guardrails.',
  learnSlug: 'example-guardrails-flex-goals',
  lookFor: 'In Scenarios, compare how the plan does with and without its guardrails.',
  build: buildGuardrailsFlex,
};

function buildFixedTargetSpending(): Plan {
  return buildExamplePlan(retiree(fixedTargetSpending.id, 'Fixed target spending (control)'));
}

function buildGuardrailsFlex(): Plan {
  const exampleId = guardrailsFlexGoals.id;
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  const household = retiree(exampleId, 'Guardrails and flexible goals');
  // The spread is shallow, so household.expenses has to be spread again: without that, the new
  // object would lose baseAnnual, phases and healthcare. The oneTimeGoals list is replaced as a
  // whole, so the plain goals from retiree do not appear twice. Years and amounts repeat those in
  // retiree and must change in both places to keep the plans comparable. A movable goal's year
  // should lie inside its window: the trip's +2 is within +1 to +5, the gift's +6 within +3 to +8.
  const plan = buildExamplePlan({
    ...household,
    expenses: {
      ...household.expenses,
      requiredAnnual: 34_000,
      idealAnnual: 12_000,
      excessAnnual: 6_000,
      oneTimeGoals: [
        {
          id: id('roof'),
          label: 'Roof replacement (required)',
          year: EXAMPLE_FIXED_YEAR + 4,
          amount: 28_000,
          classification: 'required',
          flexibility: 'fixed',
          priority: 1,
        },
        {
          id: id('trip'),
          label: 'Big anniversary trip (target)',
          year: EXAMPLE_FIXED_YEAR + 2,
          amount: 18_000,
          classification: 'target',
          flexibility: 'movable',
          earliestYear: EXAMPLE_FIXED_YEAR + 1,
          latestYear: EXAMPLE_FIXED_YEAR + 5,
          priority: 10,
          minFundingPct: 60,
          allowPartialFunding: true,
        },
        {
          id: id('gift'),
          label: 'Family gift / remodel (ideal)',
          year: EXAMPLE_FIXED_YEAR + 6,
          amount: 35_000,
          classification: 'ideal',
          flexibility: 'skippable',
          earliestYear: EXAMPLE_FIXED_YEAR + 3,
          latestYear: EXAMPLE_FIXED_YEAR + 8,
          priority: 30,
        },
      ],
      spendingPolicy: { mode: 'withdrawalRateGuardrails', upperGuardrailPct: 125 },
    },
  });
  const name = 'No guardrails (full target always)';
  // The patch is taken against the plan that buildExamplePlan returned, not against its input, so
  // anything the build step filled in is on both sides and does not count as a change.
  const scenario = { id: id('no-guard'), name, patch: patchWithoutGuardrails(plan, name) };
  // The scenario joins the plan only after the first build, so the combined object goes through
  // parsing once more.
  return acceptedExamplePlan(exampleId, parseExamplePlan({ ...plan, scenarios: [scenario] }));
}

/**
 * A scenario patch that removes the guardrails. It consists of operations, because a partial plan
 * that is stored as JSON cannot remove members.
 */
function patchWithoutGuardrails(plan: Plan, title: string) {
  // The copy must be deep. With a shallow one, the deletes below would also strip the expenses of
  // the original plan, and the two sides would show no difference.
  const edited = structuredClone(plan);
  // Only these two members go. The ideal and excess amounts and the flexibility of the goals stay
  // in the scenario.
  delete edited.expenses.requiredAnnual;
  delete edited.expenses.spendingPolicy;
  // The unedited plan comes first and the edited one second. The fixed timestamp keeps the patch
  // from depending on the day it is built.
  const parse = createScenarioPatch(plan, edited, {
    title,
    createdAtIso: EXAMPLE_FIXED_NOW_ISO,
    actor: { kind: 'system' },
  });
  // The ok flag has to be tested first: issues is read on failure and patch on success. Throwing
  // stops the build, so an example with a broken scenario is not returned.
  if (!parse.ok) {
    throw new Error(`${guardrailsFlexGoals.id} scenario invalid: ${parse.issues.join('; ')}`);
  }
  return parse.patch;
}

/** The retiree with the fixed budget. */
function retiree(exampleId: string, name: string): ExampleHousehold {
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  const riley = id('p1');
  // Savings start at 85,000 + 420,000 = 505,000 and have to carry the budget alone until Social
  // Security begins at 67. The goals add 28,000 + 18,000 + 35,000 = 81,000. From 78 the multiplier
  // lowers the base budget from 58,000 to 53,360, before inflation.
  return {
    exampleId,
    name,
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'KY',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: riley,
          name: 'Riley',
          dob: '1963-06-15',
          sex: 'female',
          retirementAge: 62,
          longevity: { planningAge: 92, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('cash'),
        name: 'Cash reserve',
        ownerPersonId: null,
        annualReturnPct: 2,
        type: 'cash',
        balance: 85_000,
        annualContribution: 0,
      },
      {
        id: id('brokerage'),
        name: 'Taxable brokerage',
        ownerPersonId: null,
        annualReturnPct: null,
        type: 'taxable',
        balance: 420_000,
        costBasis: 280_000,
        annualContribution: 0,
      },
    ],
    incomes: [
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: riley,
        piaMonthly: 1_850,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 58_000,
      phases: [{ fromAge: 78, multiplier: 0.92 }],
      oneTimeGoals: [
        {
          id: id('roof'),
          label: 'Roof replacement',
          year: EXAMPLE_FIXED_YEAR + 4,
          amount: 28_000,
        },
        {
          id: id('trip'),
          label: 'Big anniversary trip',
          year: EXAMPLE_FIXED_YEAR + 2,
          amount: 18_000,
        },
        {
          id: id('gift'),
          label: 'Family gift / remodel',
          year: EXAMPLE_FIXED_YEAR + 6,
          amount: 35_000,
        },
      ],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 720,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 190,
      },
    },
    assumptions: {
      inflationPct: 2.4,
      healthcareExtraInflationPct: 3.2,
      defaultReturnPct: 4.8,
      heirTaxRatePct: 24,
      safeWithdrawalRatePct: 3.8,
    },
  };
}
