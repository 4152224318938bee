/*
 * One plan sets a spell of costly care against a cash account and an insurance policy. The care
 * event and the policy are separate records tied to the same person by id. The entry hands out the
 * build function, which passes the whole literal to buildExamplePlan.
 */
import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'ltc-shock';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const quinn = id('p1');

export const ltcShock: ExampleEntry = {
  id: exampleId,
  title: 'Paying for long-term care',
  teaches:
    'Quinn is 62 and lives on $500,000 in cash, without a pension or Social Security. The plan ' +
    "expects three years of care from 78, at $95,000 a year in today's dollars. An insurance " +
    'policy would pay part of that; the savings have to last until then and pay the rest.',
  learnSlug: 'example-ltc-shock',
  lookFor:
    'Note when the cash runs out and how much of the care stays unpaid, then give Quinn a Social ' +
    'Security benefit and look again.',
  build: buildLtcShock,
};

function buildLtcShock(): Plan {
  // The policy pays 5,000 a month, or 60,000 in a full year, against care of 95,000, which leaves
  // 35,000 a year before inflation and the 90-day waiting period. Its benefit period of three
  // years matches the length of the care, so a longer event would outlast it. Care starts 16 years
  // into the plan, while 500,000 covers the base budget of 55,000 for only about nine years before
  // interest and inflation. That shortfall is what the entry asks the reader to look for.
  return buildExamplePlan({
    exampleId,
    failureLabel: 'ltc shock',
    name: 'Long-term-care shock',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'FL',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: quinn,
          name: 'Quinn',
          dob: '1964-01-01',
          sex: 'female',
          retirementAge: 62,
          longevity: { planningAge: 92, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('cash'),
        name: 'Cash',
        ownerPersonId: null,
        annualReturnPct: 2,
        type: 'cash',
        balance: 500_000,
        annualContribution: 0,
      },
    ],
    insurance: [
      {
        kind: 'ltc',
        id: id('ltc'),
        name: 'LTC policy',
        owner: quinn,
        annualPremium: 2_800,
        premiumMode: 'lifetime',
        benefitMonthly: 5_000,
        benefitPeriodYears: 3,
        eliminationPeriodDays: 90,
        inflationRiderPct: 3,
      },
    ],
    careEvents: [
      {
        id: id('care'),
        personId: quinn,
        startAge: 78,
        durationYears: 3,
        annualCost: 95_000,
      },
    ],
    expenses: {
      baseAnnual: 55_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 650,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 200,
      },
    },
    assumptions: { healthcareExtraInflationPct: 3, defaultReturnPct: 4.5, heirTaxRatePct: 22 },
  });
}
