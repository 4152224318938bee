/*
 * Builds two plans that can be compared because they share one household. `couple` writes out what
 * they have in common, with both premiums already inside the savings; each build function passes
 * it an example id, names and a list of annuities. Both plans therefore start with the same
 * balances, and the annuity plan spends the premiums later, through the `purchase` of each
 * annuity. Ids are made from the example id in both places, so the funding accounts named there
 * match accounts of `couple`.
 */
import type { Annuity, Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { buildExamplePlan, type ExampleHousehold, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

// The examples in this file show one couple in two plans, with and without two annuities. Without
// them, their price stays in the couple's savings.

const IMMEDIATE_ANNUITY_PREMIUM = 220_000;
/**
 * Used both in the IRA balance and as the price of the QLAC, so the two cannot drift apart. With
 * the 220,000 above it makes the $355,000 that the text of `annuityPurchasesEstate` states as a
 * plain number, which has to change along with it.
 */
const DEFERRED_ANNUITY_PREMIUM = 135_000;

/**
 * `lookFor` quotes the title of the other example, and a test compares the quotation with the list
 * of titles.
 */
export const noAnnuityBrokerage: ExampleEntry = {
  id: 'no-annuity-brokerage',
  title: 'A retirement without annuities',
  teaches:
    'Jordan and Taylor live on a pension, Social Security and their savings. They could turn part ' +
    'of the savings into income for life by buying annuities; in this plan they keep the money, ' +
    'and with it the risk that it runs out.',
  learnSlug: 'example-no-annuity-brokerage',
  lookFor:
    'Compare how long the money lasts, and what is left to the heirs, with "Buying income for life".',
  build: buildNoAnnuityBrokerage,
};

export const annuityPurchasesEstate: ExampleEntry = {
  id: 'annuity-purchases-estate',
  title: 'Buying income for life',
  teaches:
    'Jordan and Taylor spend $355,000 of their savings on two annuities, which pay an income for ' +
    'as long as Jordan lives. One starts at 66; the other waits until 80, in case life is long. ' +
    'The plan also says what goes to a spouse, to other heirs and to charity.',
  learnSlug: 'example-annuity-purchases-estate',
  lookFor:
    'See how much of the spending the annuities pay after 80, and what is left to the heirs.',
  build: buildAnnuityEstate,
};

/**
 * The empty list leaves cash at 95,000 + 220,000 = 315,000 and the IRA at 780,000 + 135,000 =
 * 915,000, with no purchase to draw the premiums out again. The note tells users why these two
 * accounts are so large.
 */
function buildNoAnnuityBrokerage(): Plan {
  return buildExamplePlan(
    couple({
      exampleId: noAnnuityBrokerage.id,
      name: 'Brokerage only (no annuities)',
      savingsNote: ' (includes would-be premium)',
      annuities: [],
    }),
  );
}

/**
 * Adds two annuities and a scenario to the shared household. The first annuity is paid from cash
 * and taxed in part: 1,450 × 12 = 17,400 a year, of which 35%, or 6,090, is taxable. The second is
 * paid from the IRA and taxed in full, at 920 × 12 = 11,040 a year before increases. The scenario
 * names `rothConversion` alone, so the gifts in `qcdAnnual` stay.
 */
function buildAnnuityEstate(): Plan {
  const exampleId = annuityPurchasesEstate.id;
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  // Has to be the suffix that `couple` uses for Jordan, or the annuities would belong to nobody in
  // the household.
  const jordan = id('me');
  return buildExamplePlan({
    ...couple({
      exampleId,
      name: 'Annuity ladder with estate planning',
      savingsNote: '',
      annuities: [
        {
          id: id('spiA'),
          name: 'SPIA (non-qualified)',
          ownerPersonId: jordan,
          annualReturnPct: null,
          estateBeneficiary: { destination: 'charity', charityPct: 100 },
          type: 'annuity',
          startAge: 66,
          monthlyAmount: 1_450,
          colaPct: 0,
          taxablePct: 35,
          purchase: {
            year: EXAMPLE_FIXED_YEAR + 1,
            premium: IMMEDIATE_ANNUITY_PREMIUM,
            fundingAccountId: id('cash'),
            taxQualification: 'nonQualified',
          },
        },
        {
          id: id('qlac'),
          name: 'QLAC (qualified deferred)',
          ownerPersonId: jordan,
          annualReturnPct: null,
          type: 'annuity',
          startAge: 80,
          monthlyAmount: 920,
          colaPct: 2.5,
          taxablePct: 100,
          purchase: {
            year: EXAMPLE_FIXED_YEAR + 2,
            premium: DEFERRED_ANNUITY_PREMIUM,
            fundingAccountId: id('tira'),
            taxQualification: 'qualified',
            qlac: true,
          },
        },
      ],
    }),
    scenarios: [
      {
        id: id('no-conversion'),
        name: 'No Roth conversions (manual compare)',
        patch: { strategies: { rothConversion: { mode: 'none' } } },
      },
    ],
  });
}

interface CoupleOptions {
  readonly exampleId: string;
  readonly name: string;
  /**
   * Added straight to account names, so a note that is not empty begins with its own space.
   */
  readonly savingsNote: string;
  /**
   * These go into the accounts as they are, between the IRA and the 401(k). Both callers write the
   * list anew for each build, so `couple` itself makes no copies.
   */
  readonly annuities: readonly Annuity[];
}

/**
 * Only cash and the IRA carry a premium, and only their names get the note. Spending phases follow
 * Jordan's age, not Taylor's: from 75 the base falls from 78,000 to 78,000 × 0.88 = 68,640 before
 * inflation. The conversions aim at the top of the 24% bracket in a fixed span, from one to seven
 * years after `EXAMPLE_FIXED_YEAR`.
 */
function couple({ exampleId, name, savingsNote, annuities }: CoupleOptions): ExampleHousehold {
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  const jordan = id('me');
  const taylor = id('partner');
  return {
    exampleId,
    name,
    household: {
      filingStatus: 'marriedFilingJointly',
      hasQualifyingDependent: false,
      state: 'FL',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: jordan,
          name: 'Jordan',
          dob: '1961-03-10',
          sex: 'male',
          retirementAge: 65,
          longevity: { planningAge: 90, source: 'manual' },
        },
        {
          id: taylor,
          name: 'Taylor',
          dob: '1963-11-22',
          sex: 'female',
          retirementAge: 64,
          longevity: { planningAge: 93, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('cash'),
        name: `Emergency cash${savingsNote}`,
        ownerPersonId: null,
        annualReturnPct: 2,
        type: 'cash',
        balance: 95_000 + IMMEDIATE_ANNUITY_PREMIUM,
        annualContribution: 0,
      },
      {
        id: id('tira'),
        name: `Jordan traditional IRA${savingsNote}`,
        ownerPersonId: jordan,
        annualReturnPct: null,
        estateBeneficiary: { destination: 'spouse' },
        type: 'traditional',
        kind: 'ira',
        balance: 780_000 + DEFERRED_ANNUITY_PREMIUM,
        annualContribution: 0,
      },
      ...annuities,
      {
        id: id('401k'),
        name: 'Jordan 401k',
        ownerPersonId: jordan,
        annualReturnPct: null,
        estateBeneficiary: { destination: 'nonSpouse' },
        type: 'traditional',
        kind: 'employer',
        balance: 310_000,
        annualContribution: 0,
      },
      {
        id: id('roth'),
        name: 'Roth IRA',
        ownerPersonId: jordan,
        annualReturnPct: null,
        type: 'roth',
        kind: 'ira',
        balance: 50_000,
        annualContribution: 0,
      },
      {
        id: id('pension'),
        name: 'Pension (Jordan)',
        ownerPersonId: jordan,
        annualReturnPct: null,
        type: 'pension',
        startAge: 65,
        monthlyAmount: 1_500,
        colaPct: 2,
        survivorPct: 50,
      },
    ],
    incomes: [
      {
        type: 'socialSecurity',
        id: id('ss-j'),
        personId: jordan,
        piaMonthly: 2_650,
        earnings: null,
        claimAge: { years: 70, months: 0 },
      },
      {
        type: 'socialSecurity',
        id: id('ss-t'),
        personId: taylor,
        piaMonthly: 1_720,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 78_000,
      phases: [{ fromAge: 75, multiplier: 0.88 }],
      phasesAgeOf: jordan,
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 880,
        applyAcaCredit: false,
        medicareExtrasMonthlyPerPerson: 210,
      },
    },
    strategies: {
      rothConversion: {
        mode: 'fillToTarget',
        target: 'topOfBracket',
        targetValue: 24,
        startYear: EXAMPLE_FIXED_YEAR + 1,
        endYear: EXAMPLE_FIXED_YEAR + 7,
      },
      qcdAnnual: 5_000,
    },
    assumptions: {
      inflationPct: 2.3,
      healthcareExtraInflationPct: 3,
      defaultReturnPct: 5.2,
      recentAnnualMagi: 120_000,
      heirTaxRatePct: 28,
      safeWithdrawalRatePct: 3.5,
    },
  };
}
