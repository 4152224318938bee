/*
 * Supplies a broad example: a working couple with many kinds of accounts, insurance, a care event,
 * a mortgage and two scenarios. The exported entry pairs the texts with the builder, and build
 * passes everything to buildExamplePlan. Ids made at the top link people to their accounts,
 * policies, incomes and care, and two values are shared between the data and the scenarios so that
 * they cannot drift apart. Some dates are offsets from the fixed example year, while others follow
 * from birth dates and ages, so moving that year shifts only the first kind.
 */
import type { Plan } from '#engine/model/plan.ts';
import { TRUSTEES_DEFAULT_SS_HAIRCUT } from '#engine/params/planningFigures.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'example-couple';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
/**
 * Besides ownership and income, this id decides whose age drives the spending phases, who is
 * insured by the life policy and who needs care.
 */
const alex = id('alex');
const sam = id('sam');

/**
 * Used for the base spending and for the scenario that raises it, so changing it here keeps that
 * scenario at 15% more.
 */
const BASE_SPENDING = 96_000;

export const exampleCouple: ExampleEntry = {
  id: exampleId,
  title: 'A couple a few years from retirement',
  teaches:
    'Alex and Sam both still work. They have savings, company shares, a house with a mortgage, ' +
    'insurance for long-term care, and Social Security that starts at a different age for each. ' +
    'The plan brings all of it together, year by year, from the last paychecks to care late in ' +
    'life.',
  learnSlug: 'example-couple',
  lookFor:
    'In Results, watch savings and Social Security take over from the paychecks, then open ' +
    'Scenarios to see what a benefit cut or higher spending would change.',
  build: buildExampleCouple,
};

/**
 * Both people reach their retirement age in 2028: 1962 plus 66 and 1964 plus 64. Conversions start
 * two years after the fixed year, and starting them before the wages end would stack them on top
 * of pay. Alex's care costs 90,000 a year for three years from 88, against a policy paying 6,000 a
 * month, or 72,000 a year before its 3% rider. Alex claims Social Security at 70, three years
 * after full retirement age, which lifts 2,900 a month by 24% to 3,596.
 */
function buildExampleCouple(): Plan {
  // One object feeds both the scenario's name and its patch, so the percentage and year in the
  // label are those that are applied. It is a copy, which keeps the shared constant itself out of
  // the plan.
  const ssHaircut = { ...TRUSTEES_DEFAULT_SS_HAIRCUT };
  // Each scenario patch lists only what differs from the base plan. The higher spending is 96,000
  // times 1.15, or 110,400; Math.round keeps it whole, because 1.15 has no exact binary form.
  // Recent MAGI of 225,000 is the sum of the two wages, 140,000 and 85,000, so it should change
  // with them. The mortgage payment of 1,100 exceeds the first month's interest of 450 on 180,000
  // at 3%, so the debt shrinks and is paid off after about 17 and a half years.
  return buildExamplePlan({
    exampleId,
    failureLabel: 'example couple',
    name: 'Example couple',
    household: {
      filingStatus: 'marriedFilingJointly',
      hasQualifyingDependent: false,
      state: 'KY',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: alex,
          name: 'Alex',
          dob: '1962-04-15',
          sex: 'male',
          retirementAge: 66,
          longevity: { planningAge: 92, source: 'manual' },
        },
        {
          id: sam,
          name: 'Sam',
          dob: '1964-09-02',
          sex: 'female',
          retirementAge: 64,
          longevity: { planningAge: 95, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('savings'),
        name: 'Savings',
        ownerPersonId: null,
        annualReturnPct: 2,
        type: 'cash',
        balance: 60_000,
        annualContribution: 0,
      },
      {
        id: id('brokerage'),
        name: 'Joint brokerage',
        ownerPersonId: null,
        annualReturnPct: null,
        type: 'taxable',
        balance: 650_000,
        costBasis: 420_000,
        annualContribution: 12_000,
      },
      {
        id: id('rsu'),
        name: 'Alex RSUs',
        ownerPersonId: alex,
        annualReturnPct: null,
        type: 'equityComp',
        balance: 120_000,
        costBasis: 95_000,
        annualContribution: 0,
        vestingMode: 'cliff',
        vestDate: `${EXAMPLE_FIXED_YEAR + 2}-03-15`,
      },
      {
        id: id('401k'),
        name: 'Alex 401(k)',
        ownerPersonId: alex,
        annualReturnPct: null,
        type: 'traditional',
        kind: 'employer',
        balance: 820_000,
        annualContribution: 24_000,
      },
      {
        id: id('sam-ira'),
        name: 'Sam IRA',
        ownerPersonId: sam,
        annualReturnPct: null,
        type: 'traditional',
        kind: 'ira',
        balance: 310_000,
        annualContribution: 0,
      },
      {
        id: id('roth'),
        name: 'Alex Roth IRA',
        ownerPersonId: alex,
        annualReturnPct: null,
        type: 'roth',
        kind: 'ira',
        balance: 145_000,
        annualContribution: 7_500,
        contributionBasis: 80_000,
      },
      {
        id: id('home'),
        name: 'Home',
        ownerPersonId: null,
        annualReturnPct: null,
        type: 'property',
        value: 420_000,
        plannedSaleYear: null,
        expectedNetProceeds: null,
        propertyTaxAnnual: 6_000,
        insuranceAnnual: 1_800,
      },
      {
        id: id('mortgage'),
        name: 'Mortgage',
        ownerPersonId: null,
        annualReturnPct: null,
        type: 'debt',
        balance: 180_000,
        interestPct: 3,
        monthlyPayment: 1_100,
      },
    ],
    insurance: [
      {
        kind: 'permanentLife',
        id: id('wl'),
        name: 'Alex whole life',
        insured: alex,
        beneficiary: 'estate',
        annualPremium: 3_600,
        premiumMode: 'lifetime',
        deathBenefit: 350_000,
        cashValue: 85_000,
        cashValueMode: 'flatRate',
        cashValueGrowthPct: 4,
      },
      {
        kind: 'ltc',
        id: id('ltc-alex'),
        name: 'Alex LTC',
        owner: alex,
        annualPremium: 2_400,
        premiumMode: 'lifetime',
        benefitMonthly: 6_000,
        benefitPeriodYears: 3,
        eliminationPeriodDays: 90,
        inflationRiderPct: 3,
      },
      {
        kind: 'ltc',
        id: id('ltc-sam'),
        name: 'Sam LTC',
        owner: sam,
        annualPremium: 2_200,
        premiumMode: 'lifetime',
        benefitMonthly: 6_000,
        benefitPeriodYears: 3,
        eliminationPeriodDays: 90,
        inflationRiderPct: 3,
      },
    ],
    careEvents: [
      {
        id: id('care'),
        personId: alex,
        startAge: 88,
        durationYears: 3,
        annualCost: 90_000,
      },
    ],
    incomes: [
      {
        type: 'wages',
        id: id('wages-alex'),
        personId: alex,
        annualGross: 140_000,
        endAge: null,
        realGrowthPct: 0,
      },
      {
        type: 'wages',
        id: id('wages-sam'),
        personId: sam,
        annualGross: 85_000,
        endAge: null,
        realGrowthPct: 0,
      },
      {
        type: 'socialSecurity',
        id: id('ss-alex'),
        personId: alex,
        piaMonthly: 2_900,
        earnings: null,
        claimAge: { years: 70, months: 0 },
      },
      {
        type: 'socialSecurity',
        id: id('ss-sam'),
        personId: sam,
        piaMonthly: 1_950,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: BASE_SPENDING,
      phases: [
        { fromAge: 75, multiplier: 0.9 },
        { fromAge: 85, multiplier: 0.8 },
      ],
      phasesAgeOf: alex,
      oneTimeGoals: [
        {
          id: id('remodel'),
          label: 'Kitchen remodel',
          year: EXAMPLE_FIXED_YEAR + 3,
          amount: 45_000,
        },
      ],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 950,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 180,
      },
    },
    strategies: {
      rothConversion: {
        mode: 'fillToTarget',
        target: 'topOfBracket',
        targetValue: 22,
        startYear: EXAMPLE_FIXED_YEAR + 2,
        endYear: EXAMPLE_FIXED_YEAR + 10,
      },
    },
    assumptions: {
      healthcareExtraInflationPct: 3,
      defaultReturnPct: 5.5,
      recentAnnualMagi: 225_000,
    },
    scenarios: [
      {
        id: id('ss-cut'),
        name: `${ssHaircut.cutPct}% Social Security cut in ${ssHaircut.fromYear}`,
        patch: { assumptions: { ssHaircut } },
      },
      {
        id: id('spend-more'),
        name: 'Spend 15% more',
        patch: { expenses: { baseAnnual: Math.round(BASE_SPENDING * 1.15) } },
      },
    ],
  });
}
