/*
 * Supplies one household for the examples: a retired couple who move traditional IRA money into
 * Roth IRAs up to the top of a tax bracket. The exported entry holds the texts and a reference to
 * the builder, so the plan data is only put together when build is called. The builder hands a
 * single object to buildExamplePlan, and the ids made at the top tie accounts, incomes and
 * spending phases to the two people.
 */
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'bracket-fill-roth';
/**
 * Ids inside the plan come from this helper, which binds them to this example. Keep the suffixes
 * distinct, because two entities with the same suffix would ask for the same id.
 */
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
/**
 * The person record, the account owner, the Social Security entry and phasesAgeOf must all hold
 * this same value, or the links between them break.
 */
const morgan = id('p1');
const riley = id('p2');

export const bracketFillRoth: ExampleEntry = {
  id: exampleId,
  title: 'Moving IRA money to Roth accounts, year by year',
  teaches:
    'Morgan and Riley are in their seventies, and most of their savings are in traditional IRAs, ' +
    'where withdrawals are taxed. In the first years of the plan they convert nearly all of it to ' +
    'Roth IRAs. They pay the tax on it now, and later withdrawals are tax-free.',
  learnSlug: 'example-bracket-fill-roth',
  lookFor:
    'Turn the conversions off and compare the taxes over the whole plan, not only in the first ' +
    'years.',
  build: buildBracketFillRoth,
};

/**
 * Conversions fill the 22% bracket from the fixed example year to eight years later, drawing on
 * 1,100,000 in the two traditional IRAs. Riley's Roth IRA starts at 0 but has to exist, because an
 * IRA belongs to one person and Riley's converted money cannot go into Morgan's. The four IRAs
 * leave their return null and defaultReturnPct supplies 5, while cash states its own 2. Spending
 * follows Morgan's age: from 80 the base of 90,000 times 0.85 is 76,500, before inflation.
 */
function buildBracketFillRoth(): Plan {
  return buildExamplePlan({
    exampleId,
    failureLabel: 'bracket-fill roth',
    name: 'Bracket-fill Roth conversions',
    household: {
      filingStatus: 'marriedFilingJointly',
      hasQualifyingDependent: false,
      state: 'FL',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: morgan,
          name: 'Morgan',
          dob: '1953-01-01',
          sex: 'male',
          retirementAge: 65,
          longevity: { planningAge: 92, source: 'manual' },
        },
        {
          id: riley,
          name: 'Riley',
          dob: '1955-01-01',
          sex: 'female',
          retirementAge: 65,
          longevity: { planningAge: 94, source: 'manual' },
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
        balance: 80_000,
        annualContribution: 0,
      },
      {
        id: id('ira-m'),
        name: 'Morgan IRA',
        ownerPersonId: morgan,
        annualReturnPct: null,
        type: 'traditional',
        kind: 'ira',
        balance: 700_000,
        annualContribution: 0,
      },
      {
        id: id('ira-r'),
        name: 'Riley IRA',
        ownerPersonId: riley,
        annualReturnPct: null,
        type: 'traditional',
        kind: 'ira',
        balance: 400_000,
        annualContribution: 0,
      },
      {
        id: id('roth'),
        name: 'Morgan Roth IRA',
        ownerPersonId: morgan,
        annualReturnPct: null,
        type: 'roth',
        kind: 'ira',
        balance: 50_000,
        annualContribution: 0,
      },
      {
        id: id('roth-r'),
        name: 'Riley Roth IRA',
        ownerPersonId: riley,
        annualReturnPct: null,
        type: 'roth',
        kind: 'ira',
        balance: 0,
        annualContribution: 0,
      },
    ],
    incomes: [
      {
        type: 'socialSecurity',
        id: id('ss-m'),
        personId: morgan,
        piaMonthly: 2_500,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
      {
        type: 'socialSecurity',
        id: id('ss-r'),
        personId: riley,
        piaMonthly: 1_800,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 90_000,
      phases: [{ fromAge: 80, multiplier: 0.85 }],
      phasesAgeOf: morgan,
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 0,
        applyAcaCredit: false,
        medicareExtrasMonthlyPerPerson: 250,
      },
    },
    strategies: {
      rothConversion: {
        mode: 'fillToTarget',
        target: 'topOfBracket',
        targetValue: 22,
        startYear: EXAMPLE_FIXED_YEAR,
        endYear: EXAMPLE_FIXED_YEAR + 8,
      },
      qcdAnnual: 10_000,
    },
    assumptions: { healthcareExtraInflationPct: 3, defaultReturnPct: 5 },
  });
}
