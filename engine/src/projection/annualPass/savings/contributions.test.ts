/*
 * Checks what a year of saving adds to each account, with limits, matches and the records left for
 * taxes. Each test describes a household and its accounts to one helper, which runs the whole
 * reconciliation phase on a minimal state. The helper then reads the credits off the balances, so
 * an expected amount for an employer account includes its match. The limits start from the 2026
 * pack and grow by the factor that a test states.
 */
import { describe, expect, test } from 'vitest';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import { packForYear } from '../../../params/packForYear.ts';
import type { BalanceRow } from '../passState.ts';
import type { RunState } from '../runState.ts';
import type { PersonYear } from '../yearFacts.ts';
import { annualContributionLimits } from './contributionLimits.ts';
import {
  annualContributionReconciliationPhase,
  CONTRIBUTION_LIMIT_WARNING,
  type SavingYear,
} from './contributionReconciliation.ts';

type AccountMembers = { readonly type: BalanceAccount['type'] } & Record<string, unknown>;

interface Household extends Partial<Omit<SavingYear, 'balances' | 'limits'>> {
  /** The ages attained in the year, Ann's first. */
  readonly ages: readonly number[];
  readonly wages: readonly number[];
  readonly growth?: number;
}

/**
 * Runs the phase for a household of one or two. A test's members are spread after the defaults, so
 * they win, even over `id`, which lets two rows be one account. `changes` likewise replaces the
 * defaults of the year, but not `balances`.
 */
function save({ ages, wages, growth = 1, ...changes }: Household, ...accounts: AccountMembers[]) {
  const ids = ['ann', 'ben'].slice(0, ages.length);
  const balances = accounts.map((members, index) => ({
    account: { id: `${index}`, ownerPersonId: 'ann', annualContribution: 0, ...members },
    balance: 'balance' in members ? members['balance'] : 0,
    costBasis: 0,
  })) as unknown as BalanceRow[];
  // The state holds the same `balances` array as the year, and the credits are read from its rows
  // after the phase has run. A copy here would make them all 0.
  const state = {
    balances,
    rothBasis: new Map([['rothira:ann', { contributionBasis: 5, fiveYearPeriodStartYear: null }]]),
    qcdSection219ByDonor: new Map(),
    warnings: new Set(),
    retirementRuntimeOccurrences: [],
    retirementRuntimeApplications: [],
    scalars: { nextRetirementRuntimeMutationOrdinal: 1 },
  } as unknown as RunState;
  const { contributionLimits } = packForYear(2026).pack;
  const savings = annualContributionReconciliationPhase(
    {
      year: 2026,
      startYear: 2026,
      inflFactor: growth,
      stateOf: (id) => ({ alive: true, ageAttained: ages[ids.indexOf(id)] }) as PersonYear,
      filingStatusForYear: ages.length > 1 ? 'marriedFilingJointly' : 'single',
      personIds: ids,
      primaryPersonId: 'ann',
      wagesByPerson: new Map(ids.map((id, index) => [id, wages[index] ?? 0])),
      limits: annualContributionLimits(contributionLimits, growth),
      hsaLimits: { selfOnly: 4_400, family: 8_750 },
      marketplaceMonths: new Map(ids.map((id) => [id, 12])),
      employerPriorElectiveByPlanKey: new Map(),
      isQcdDonor: () => false,
      ...changes,
      balances,
    },
    state,
    null,
  );
  // Growth over the opening balance, which is 0 if the test states none. Rounding to cents hides
  // floating-point residue.
  const credited = balances.map(({ balance }, index) =>
    Number((balance - ((accounts[index]?.['balance'] as number) ?? 0)).toFixed(2)),
  );
  return { savings, state, credited, isLimited: state.warnings.has(CONTRIBUTION_LIMIT_WARNING) };
}

const employer = (annualContribution: number, members = {}): AccountMembers => ({
  type: 'traditional',
  kind: 'employer',
  annualContribution,
  ...members,
});
const match = (matchPct: number, capPctOfPay: number) => ({
  employerMatch: { matchPct, capPctOfPay },
});

describe('employer plans, with their matches', () => {
  // Last year's 180,000 is above the threshold of 150,000, so catch-up must be Roth. The match
  // covers deferrals up to 15% of pay.
  const highEarner = { priorCalendarYearFicaWages: 180_000, ...match(100, 15) };
  const rothOf = (annualContribution: number) => employer(annualContribution, { type: 'roth' });
  // The columns after the household and accounts are the credits, the total match and whether the
  // limit warning appears. In the first row 24,000 grows by 1.024 to 24,576, and the match is half
  // of 6% of 108,595.20, which is 3,257.86. With two employers, the first plan takes 20,000 of the
  // 24,500 and leaves 4,500, so the matches are 6,000 (4% of pay) and 4,500. A 200% match on
  // 24,500 would be 49,000, but the total stops at 72,000, which leaves 47,500.
  test.each<[string, Household, AccountMembers[], number[], number, boolean]>([
    [
      'grow with prices',
      { ages: [41], wages: [108_595.2], growth: 1.024, year: 2027 },
      [employer(24_000, match(50, 6))],
      [24_576 + 3_257.86],
      3_257.86,
      false,
    ],
    [
      'have a higher limit at 61',
      { ages: [61], wages: [120_000] },
      [employer(40_000), rothOf(5_000)],
      [35_750, 0],
      0,
      true,
    ],
    [
      'send the catch-up of high earners to Roth',
      { ages: [52], wages: [200_000] },
      [employer(32_500, highEarner), rothOf(0)],
      [24_500 + 30_000, 8_000],
      30_000,
      false,
    ],
    [
      'refuse it without a Roth account',
      { ages: [52], wages: [200_000] },
      [employer(32_500, highEarner)],
      [24_500 + 24_500],
      24_500,
      true,
    ],
    [
      'redirect nothing that is Roth already',
      { ages: [52], wages: [200_000] },
      [rothOf(12_500), employer(20_000, { ...highEarner, employerMatch: undefined })],
      [12_500, 20_000],
      0,
      false,
    ],
    [
      'take no match beyond their own limit',
      { ages: [40], wages: [400_000] },
      [employer(24_500, match(200, 10))],
      [24_500 + 47_500],
      47_500,
      true,
    ],
    [
      'of two employers share one limit',
      { ages: [45], wages: [150_000] },
      [
        employer(20_000, { employerPlanId: 'x', ...match(100, 4) }),
        employer(10_000, { employerPlanId: 'y', ...match(100, 4) }),
      ],
      [26_000, 9_000],
      10_500,
      true,
    ],
    [
      'of spouses with one employer do not',
      { ages: [45, 45], wages: [150_000, 150_000] },
      [
        employer(24_500, { employerPlanId: 'x' }),
        employer(24_500, { employerPlanId: 'x', ownerPersonId: 'ben' }),
      ],
      [24_500, 24_500],
      0,
      false,
    ],
  ])('%s', (_, household, accounts, expected, employerMatch, isCut) => {
    const { credited, savings, isLimited } = save(household, ...accounts);
    expect(credited).toEqual(expected);
    expect(savings.employerMatch).toBeCloseTo(employerMatch, 2);
    expect(isLimited).toBe(isCut);
  });
});

// Ben has no wages, so he needs a schedule: a flat amount would ask for 0. Of Ann's 20,000, her
// plan takes 6,000 and her IRA its limit of 8,600, which leaves 5,400 of the 8,000 he asks for.
test('the IRAs of a couple share what both of them earn', () => {
  const { credited, savings } = save(
    { ages: [56, 55], wages: [20_000, 0] },
    employer(6_000),
    { type: 'traditional', kind: 'ira', annualContribution: 9_000 },
    {
      type: 'roth',
      kind: 'ira',
      ownerPersonId: 'ben',
      contributionSchedule: [{ annualAmount: 8_000, fromAge: null, toAge: null, escalationPct: 0 }],
    },
  );
  expect(credited).toEqual([6_000, 8_600, 5_400]);
  expect(savings).toMatchObject({
    preTaxContributions: 14_600,
    ownedNonRothIraContributions: 8_600,
  });
});

// For the six months they share, family cover allows 8,750 / 2 = 4,375, and Ann, who is served
// first, uses it all. Half a catch-up of 1,000 brings her to 4,875. Ben gets six months of
// self-only cover, 2,200, and a full catch-up, 3,200 together.
test('the HSAs of a couple share family cover until the elder has Medicare', () => {
  const hsa = { type: 'hsa', annualContribution: 5_000 } as const;
  const { credited } = save(
    {
      ages: [65, 60],
      wages: [50_000, 50_000],
      marketplaceMonths: new Map([
        ['ann', 6],
        ['ben', 12],
      ]),
    },
    hsa,
    { ...hsa, ownerPersonId: 'ben' },
  );
  expect(credited).toEqual([4_875, 3_200]);
});

// Ann's age counts, as the first person of the plan. She is 47 in 2028 and gets 20,000 × 1.025².
// At 48 both phases fit and the later one wins, with no escalation yet. At 50 it has escalated
// twice: 10,000 × 1.03² × 1.025⁵ = 12,003.11.
test.each([
  [2028, 21_012.5],
  [2029, 10_768.91],
  [2031, 12_003.11],
])('a joint schedule pays in %d: %d', (year, amount) => {
  const contributionSchedule = [
    { annualAmount: 20_000, fromAge: null, toAge: 48, escalationPct: 0 },
    { annualAmount: 10_000, fromAge: 48, toAge: 60, escalationPct: 3 },
  ];
  const household = {
    ages: [year - 1981, 40],
    wages: [0, 0],
    growth: 1.025 ** (year - 2026),
    year,
  };
  const joint = { type: 'taxable', ownerPersonId: null, contributionSchedule } as const;
  expect(save(household, joint).credited).toEqual([amount]);
});

// Growth is about 1.1038 and results are rounded down: 150,000 becomes 165,572 and then 165,000,
// and the catch-up of 8,000 becomes 8,830 and then 8,500, not 9,000. The HSA catch-up is not
// indexed.
test('the limits of 2030 are indexed in their steps', () => {
  const { contributionLimits } = packForYear(2026).pack;
  expect(annualContributionLimits(contributionLimits, 1.025 ** 4)).toEqual({
    employee401k: 27_000,
    catchUp50: 8_500,
    superCatchUp60to63: 12_250,
    ira: 8_000,
    iraCatchUp50: 1_200,
    section415cLimit: 79_000,
    section401a17CompensationLimit: 395_000,
    rothCatchUpWageThreshold: 165_000,
    hsaCatchUp55: 1_000,
  });
});

// Half of 6% of 70,001 is 2,100.03, but adding that to a large balance loses the last digits.
// Hence the exact `toBe`: the reported match must equal the difference of the balances.
test('a match is what the balance grew by, to the last digit', () => {
  const account = employer(7_000.1, { balance: 234_000.1, ...match(50, 6) });
  const { savings, state } = save({ ages: [40], wages: [70_001] }, account);
  expect(savings.employerMatch).toBe(2_100.029999999999);
  expect(state.retirementRuntimeOccurrences).toMatchObject([
    {
      producerOccurrenceKey: '["employerPlanEmployeeContribution","0",0]',
      grossAmountPlanDollars: 7_000.1,
    },
    {
      producerOccurrenceKey: '["employerPlanEmployerMatch","0",0]',
      grossAmountPlanDollars: 2_100.029999999999,
    },
  ]);
});

// Both `ira` rows ask for 1,000, and the first row receives the 2,000. The inherited IRA gets
// nothing.
test('rows with one id are one account, and what is saved is told to those who tax it', () => {
  const ira = { type: 'traditional', kind: 'ira', id: 'ira', annualContribution: 1_000 } as const;
  const { credited, savings, state } = save(
    { ages: [72], wages: [50_000], isQcdDonor: () => true },
    { ...ira, balance: 10 },
    ira,
    { type: 'roth', kind: 'ira', annualContribution: 500 },
    { type: 'taxable', annualContribution: 100 },
    { type: 'traditional', kind: 'ira', annualContribution: 100, inherited: {} },
  );
  expect(credited).toEqual([2_000, 0, 500, 100, 0]);
  expect(savings).toMatchObject({
    contributions: 2_600,
    traditionalInflow: 2_000,
    otherInflow: 600,
    taxableInflow: 100,
  });
  expect(state.qcdSection219ByDonor).toEqual(new Map([['ann', 2_000]]));
  expect(state.rothBasis.get('rothira:ann')).toEqual({
    contributionBasis: 505,
    fiveYearPeriodStartYear: 2026,
  });
  expect(state.balances[3]?.costBasis).toBe(100);
  expect(state.retirementRuntimeApplications).toMatchObject([
    {
      mutationOrdinal: 1,
      sourceBalanceBeforePlanDollars: 10,
      creditedAmountPlanDollars: 2_000,
      sourceBalanceAfterPlanDollars: 2_010,
    },
  ]);
});

// The schedule asks for 500 even without wages, but an IRA can take no more than is earned, so
// nothing is credited and the start year stays null.
test('only money begins the five years of a Roth IRA', () => {
  const schedule = [{ annualAmount: 500, fromAge: null, toAge: null, escalationPct: 0 }];
  const roth = { type: 'roth', kind: 'ira', contributionSchedule: schedule } as const;
  const yearOf = (wages: number) =>
    save({ ages: [50], wages: [wages] }, roth).state.rothBasis.get('rothira:ann');
  expect(yearOf(0)).toEqual({ contributionBasis: 5, fiveYearPeriodStartYear: null });
  expect(yearOf(9_000)).toEqual({ contributionBasis: 505, fiveYearPeriodStartYear: 2026 });
});

// For a joint account it is enough that one owner has wages. Wages of 9 still release the full
// 100, because cash has no limit tied to pay.
test('who has died or earns nothing saves nothing by a flat amount', () => {
  const cash = { type: 'cash', annualContribution: 100 } as const;
  const nobody = { stateOf: () => ({ alive: false, ageAttained: 50 }) as PersonYear };
  expect(save({ ages: [50], wages: [0] }, cash).credited).toEqual([0]);
  expect(save({ ages: [50], wages: [9], ...nobody }, cash).credited).toEqual([0]);
  expect(
    save({ ages: [50, 50], wages: [0, 9] }, { ...cash, ownerPersonId: null }).credited,
  ).toEqual([100]);
});
