/*
 * Builds two plans for the same couple that differ in where the yearly savings go, so that their
 * results can be compared. Both builders call couple with their own id, plan name and savings
 * split, and couple fills in everything the plans share. The bridge plan then adds a scenario with
 * Roth conversions on top of that result. A change inside couple reaches both plans, while a
 * change to one split affects only that plan and can upset the comparison.
 */
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { buildExamplePlan, type ExampleHousehold, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

// The examples in this file show one couple in two plans. It saves $45,000 a year: all of it in
// 401(k) plans, or part of it in a brokerage account for the years until 59½.

export const all401kNoBridge: ExampleEntry = {
  id: 'all-401k-no-bridge',
  title: 'Retiring at 52 with nearly everything in 401(k) plans',
  teaches:
    'Sam and Jordan are 40 and put all they save, $45,000 a year, into a 401(k), the retirement ' +
    'plan at work. They want to stop working at 52, but withdrawals before 59½ usually cost a 10% ' +
    'penalty, and they have little else to live on until then.',
  learnSlug: 'example-all-401k-no-bridge',
  lookFor:
    'Look at the taxes and penalties from 52 to 59, then compare this plan with "Retiring at 52 ' +
    'with a bridge to 59½".',
  build: buildAll401kNoBridge,
};

/**
 * The title is quoted word for word in the other example's lookFor text, and this entry quotes the
 * other title in return, so renaming either one means editing both entries.
 */
export const brokerageBridge401k: ExampleEntry = {
  id: 'brokerage-bridge-401k',
  title: 'Retiring at 52 with a bridge to 59½',
  teaches:
    'Sam and Jordan are 40, save $45,000 a year and want to stop working at 52. Two thirds of the ' +
    'savings go into a brokerage account, to live on until 59½: it has no penalty for early ' +
    'withdrawals. The rest goes into their 401(k) plans, enough to get all that the employers add.',
  learnSlug: 'example-brokerage-bridge-401k',
  lookFor:
    'Compare the MAGI before 59½, the penalties and how long the money lasts with "Retiring at 52 ' +
    'with nearly everything in 401(k) plans", then with the conversions under Scenarios.',
  build: buildBrokerageBridge401k,
};

/**
 * The split is 24,000 plus 21,000, which is the full 45,000, and nothing goes to the brokerage
 * account. That account still exists with its opening 40,000, because couple creates it whatever
 * the split. The id is read from the entry when build is called; by then the constant has been
 * initialised, whereas a call made while the module was still loading could fail.
 */
function buildAll401kNoBridge(): Plan {
  return buildExamplePlan(
    couple(all401kNoBridge.id, 'All-in 401(k) (no bridge)', {
      sam401k: 24_000,
      jordan401k: 21_000,
      brokerage: 0,
      brokerageName: 'Joint brokerage',
    }),
  );
}

/**
 * The split is 8,400 plus 6,000 plus 30,600, again 45,000, with 68% going to the brokerage
 * account. The total has to match the other plan's, or the comparison would measure the amount
 * saved and not where it went.
 */
function buildBrokerageBridge401k(): Plan {
  const exampleId = brokerageBridge401k.id;
  // couple returns no scenarios, so adding them after the spread overwrites nothing. The
  // conversions belong to this scenario alone; the base plan has none. With both people 40 in the
  // fixed example year, as the texts say, the window from year 12 to year 19 covers the years in
  // which they turn 52 to 59. Changing the retirement age therefore means moving startYear too.
  return buildExamplePlan({
    ...couple(exampleId, '401(k) plus brokerage bridge', {
      sam401k: 8_400,
      jordan401k: 6_000,
      brokerage: 30_600,
      brokerageName: 'Joint brokerage (bridge)',
    }),
    scenarios: [
      {
        id: exampleEntityId(exampleId, 'bridge-conversions'),
        name: 'Bracket-fill Roth conversions during the bridge',
        patch: {
          strategies: {
            rothConversion: {
              mode: 'fillToTarget',
              target: 'topOfBracket',
              targetValue: 12,
              startYear: EXAMPLE_FIXED_YEAR + 12,
              endYear: EXAMPLE_FIXED_YEAR + 19,
            },
          },
        },
      },
    ],
  });
}

/** Where the yearly savings go. */
interface Savings {
  /**
   * Both 401(k) plans match 50% of contributions up to 6% of pay. For Sam 6% of 105,000 is 6,300,
   * so 24,000 and 8,400 both earn the full first-year match of 3,150.
   */
  readonly sam401k: number;
  /**
   * For Jordan 6% of 75,000 is 4,500, so 21,000 and 6,000 both earn the full first-year match of
   * 2,250. A value under 4,500 would give up employer money and make the two plans differ in more
   * than the split.
   */
  readonly jordan401k: number;
  /**
   * May be zero: this is only the yearly addition, and the opening balance of 40,000 does not
   * depend on it.
   */
  readonly brokerage: number;
  readonly brokerageName: string;
}

/**
 * Returns plain data for buildExamplePlan and builds no plan itself, which lets a caller spread
 * the result and add fields. The wages have a null endAge, so their end is not set here but left
 * to the retirement age of 52. Sam's Roth IRA starts at 0 and takes no contributions; it is the
 * account that the bridge scenario's conversions need. Before 65, premiums of 850 a month for each
 * person come to 20,400 a year for the couple, before any credit.
 */
function couple(exampleId: string, name: string, savings: Savings): ExampleHousehold {
  // Uses the caller's exampleId, so each plan asks for ids under its own name although the
  // suffixes are the same in both.
  const id = (suffix: string) => exampleEntityId(exampleId, suffix);
  const sam = id('sam');
  const jordan = id('jordan');
  return {
    exampleId,
    name,
    household: {
      filingStatus: 'marriedFilingJointly',
      hasQualifyingDependent: false,
      state: 'NC',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: sam,
          name: 'Sam',
          dob: '1986-03-15',
          sex: 'average',
          retirementAge: 52,
          longevity: { planningAge: 92, source: 'manual' },
        },
        {
          id: jordan,
          name: 'Jordan',
          dob: '1986-09-01',
          sex: 'average',
          retirementAge: 52,
          longevity: { planningAge: 92, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('cash'),
        name: 'Cash savings',
        ownerPersonId: null,
        annualReturnPct: 3,
        type: 'cash',
        balance: 30_000,
        annualContribution: 0,
      },
      {
        id: id('sam-401k'),
        name: 'Sam 401(k)',
        ownerPersonId: sam,
        annualReturnPct: 7,
        type: 'traditional',
        kind: 'employer',
        balance: 210_000,
        annualContribution: savings.sam401k,
        employerMatch: { matchPct: 50, capPctOfPay: 6 },
      },
      {
        id: id('jordan-401k'),
        name: 'Jordan 401(k)',
        ownerPersonId: jordan,
        annualReturnPct: 7,
        type: 'traditional',
        kind: 'employer',
        balance: 85_000,
        annualContribution: savings.jordan401k,
        employerMatch: { matchPct: 50, capPctOfPay: 6 },
      },
      {
        id: id('brokerage'),
        name: savings.brokerageName,
        ownerPersonId: null,
        annualReturnPct: 7,
        type: 'taxable',
        balance: 40_000,
        costBasis: 32_000,
        annualContribution: savings.brokerage,
      },
      {
        id: id('roth'),
        name: 'Sam Roth IRA',
        ownerPersonId: sam,
        annualReturnPct: 7,
        type: 'roth',
        kind: 'ira',
        balance: 0,
        annualContribution: 0,
      },
    ],
    incomes: [
      {
        type: 'wages',
        id: id('wages-sam'),
        personId: sam,
        annualGross: 105_000,
        endAge: null,
        realGrowthPct: 1,
      },
      {
        type: 'wages',
        id: id('wages-jordan'),
        personId: jordan,
        annualGross: 75_000,
        endAge: null,
        realGrowthPct: 1,
      },
      {
        type: 'socialSecurity',
        id: id('ss-sam'),
        personId: sam,
        piaMonthly: 2_600,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
      {
        type: 'socialSecurity',
        id: id('ss-jordan'),
        personId: jordan,
        piaMonthly: 1_900,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 76_000,
      phases: [],
      phasesAgeOf: sam,
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 850,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 170,
      },
    },
    assumptions: {
      inflationPct: 2.4,
      healthcareExtraInflationPct: 3.2,
      recentAnnualMagi: 180_000,
      heirTaxRatePct: 24,
      safeWithdrawalRatePct: 3.8,
    },
  };
}
