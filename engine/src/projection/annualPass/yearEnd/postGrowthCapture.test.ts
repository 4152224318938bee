/*
 * Runs the growth step once on six rows and checks what it reports and how it changes the rows.
 * Five rows count as owned IRAs, two of which share the id 'ira', and the taxable one does not.
 * The figures before growth, the opening figures and the pools after growth all come from that
 * single call, so the row positions in the expectations refer to the `balances` list below.
 */
import { expect, test } from 'vitest';
import { DEFAULT_ASSET_CLASS_PARAMS } from '../../../markets/assetClassDefaults.ts';
import type { BalanceRow } from '../passState.ts';
import { annualPostGrowthCapturePhase } from './postGrowthCapture.ts';

const row = (id: string, ownerPersonId: string | null, balance: number, type = 'traditional') =>
  ({
    account: { type, id, ownerPersonId, annualReturnPct: 10 },
    balance,
    costBasis: 100,
  }) as unknown as BalanceRow;

test('owned IRAs are noted before and after the year has grown', () => {
  const balances = [
    row('ira-b', 'ben', 1_000),
    row('ira-a', 'ann', 2_000),
    row('ira', 'ann', 3_000),
    row('ira', 'ann', 500),
    row('nobody', null, 10),
    row('taxable', 'ann', 1_000, 'taxable'),
  ];
  // Only the ids and the owner are filled in, because the capture reads nothing else of an
  // annuity.
  const annuity = (id: string, funding: string, ownerPersonId: string) => ({
    contract: { id },
    funding: { id: funding },
    ownerPersonId,
  });
  // The two 'ira' rows of 3,000 and 500 are one row of 3,500 in `annualIdKeyedBalances`, while
  // `balances` keeps them apart.
  const capture = annualPostGrowthCapturePhase({
    planId: 'plan',
    year: 2030,
    balances,
    annualIdKeyedBalances: [row('ira', 'ann', 3_500), row('ira-b', 'ben', 1_000)],
    startOfYearPositionalBalances: [1, 2, 3, 4, 5, 6],
    isAggregatedIraThisYear: ({ type }) => type === 'traditional',
    allocationTrack: [],
    distributedYieldByBalanceIndex: new Map([
      [5, { gross: 20, distributedYieldPct: 2, reinvest: true }],
    ]),
    classParams: DEFAULT_ASSET_CLASS_PARAMS,
    defaultReturnPct: 0,
    // Without shocks each row returns its own 10 percent, so the closing amounts can be worked out
    // by hand.
    returnShockAt: () => 0,
    classShockAt: () => 0,
    annuityStagingCandidates: [
      annuity('z', 'ira', 'ann'),
      annuity('y', 'ira-a', 'ann'),
      annuity('not bought', 'ira', 'ann'),
      annuity('x', 'gone', 'cleo'),
    ],
    annuityContractValue: new Map([
      ['x', 1],
      ['y', 2],
      ['z', 3],
    ]),
    startOfYearAnnuityContractValue: new Map([['z', 4]]),
  });

  expect(capture.ownedNonRothIraBalancesBeforeGrowth).toEqual({ ira: 3_500, 'ira-b': 1_000 });
  const amounts = (rows: readonly { readonly balancePlanDollars: number }[]) =>
    rows.map(({ balancePlanDollars }) => Math.round(balancePlanDollars));
  expect(amounts(capture.ownedNonRothIraPhysicalBalancesBeforeGrowth)).toEqual([
    1_000, 2_000, 3_000, 500, 10,
  ]);
  // Opening amounts are looked up by row position. The 6 is missing because position 5 is the
  // taxable row.
  expect(amounts(capture.ownedNonRothIraPhysicalOpeningBalances)).toEqual([1, 2, 3, 4, 5]);
  const { ownerPools } = capture.ownedNonRothIraPostGrowthSource;
  expect(ownerPools.map(({ ownerPersonId }) => ownerPersonId)).toEqual([null, 'ann', 'ben']);
  // Code unit order puts 'ira' before 'ira-a'. The two rows named 'ira' keep their order in
  // `balances`, 2 and then 3.
  expect(ownerPools[1]?.accountBalances.map(({ balanceIndex }) => balanceIndex)).toEqual([2, 3, 1]);
  expect(amounts(ownerPools[1]?.accountBalances ?? [])).toEqual([3_300, 550, 2_200]);
  const ofAnnuity = (
    annuityAccountId: string,
    fundingAccountId: string,
    opening: number,
    closing: number,
  ) => ({
    annuityAccountId,
    fundingAccountId,
    contractValueOpeningPlanDollars: opening,
    contractValuePlanDollars: closing,
  });
  // 'y' has no value at the start of the year and opens at 0. 'not bought' has no current value
  // and is left out. 'x' appears in no pool, since cleo owns none of the rows.
  expect(ownerPools[1]?.annuityContractValues).toEqual([
    ofAnnuity('y', 'ira-a', 0, 2),
    ofAnnuity('z', 'ira', 4, 3),
  ]);
  // Grows by 8 of 10 percent, and reinvests the other 2.
  expect(balances[5]).toMatchObject({ balance: 1_100, costBasis: 120 });
});
