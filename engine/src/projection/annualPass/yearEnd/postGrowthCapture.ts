/*
 * Applies a year's growth to the balance rows in place and returns what the owned IRAs held at the
 * start of the year, just before growth and after it. The figures before growth are read first,
 * then the rows are overwritten, and then the same rows are read again and grouped into one pool
 * per owner. Rows are identified by their position in `balances`, because several rows can share
 * an account id. Each pool also lists the annuities that its owner's IRAs paid for.
 */
import { compareCodeUnits } from '../../../foundation/codeUnitOrder.ts';
import type {
  OwnedNonRothIraPool,
  OwnedNonRothIraPostGrowthSource,
  PhysicalIraBalance,
} from '../../../ira/sourceSeries/capturedYear.ts';
import type { BalanceRow } from '../passState.ts';
import { annualPostSolveAccountGrowth, type GrowthYear } from './accountGrowth.ts';

export interface PostGrowthYear extends GrowthYear {
  readonly planId: string;
  readonly annualIdKeyedBalances: readonly BalanceRow[];
  /**
   * Matched to `balances` by index, so both lists must have the same order. A position without an
   * entry counts as 0.
   */
  readonly startOfYearPositionalBalances: readonly number[];
  /** Whether an account is one of its owner's traditional IRAs this year. */
  readonly isAggregatedIraThisYear: (account: BalanceRow['account']) => boolean;
  /** Annuities that an owned IRA pays for. */
  readonly annuityStagingCandidates: readonly AnnuityStagingCandidate[];
  /**
   * Keyed by contract id. A contract counts as held only if it has an entry here, even if its
   * value is 0.
   */
  readonly annuityContractValue: ReadonlyMap<string, number>;
  readonly startOfYearAnnuityContractValue: ReadonlyMap<string, number>;
}

export interface AnnuityStagingCandidate {
  readonly contract: { readonly id: string };
  readonly funding: { readonly id: string };
  readonly ownerPersonId: string | null;
}

export interface PostGrowthCapture {
  readonly ownedNonRothIraBalancesBeforeGrowth: Readonly<Record<string, number>>;
  readonly ownedNonRothIraPhysicalBalancesBeforeGrowth: readonly PhysicalIraBalance[];
  readonly ownedNonRothIraPhysicalOpeningBalances: readonly PhysicalIraBalance[];
  readonly priorYearPortfolioReturnPct: number;
  readonly ownedNonRothIraPostGrowthSource: OwnedNonRothIraPostGrowthSource;
}

/** Lets all balances grow, and notes those of owned IRAs before and after. */
export function annualPostGrowthCapturePhase(pass: PostGrowthYear): PostGrowthCapture {
  const { balances, allocationTrack } = pass;
  // The index is taken before filtering, so it still points into `balances`. The selection is made
  // once, which gives the lists before and after growth the same rows in the same order.
  const owned = [...balances.entries()].filter(([, row]) =>
    pass.isAggregatedIraThisYear(row.account),
  );
  // Reads the amounts at the moment of the call. Called before the loop below it gives the
  // balances before growth, and called after it the closing ones.
  const physical = (balanceOf: (row: BalanceRow, index: number) => number): PhysicalIraBalance[] =>
    owned.map(([balanceIndex, row]) => ({
      sourceAccountId: row.account.id,
      balanceIndex,
      balancePlanDollars: balanceOf(row, balanceIndex),
    }));
  // Must be built before the loop overwrites `row.balance`. The record by id takes the merged
  // rows, because with `balances` the last of two rows with one id would replace the other: 3,000
  // and 500 would become 500 instead of 3,500.
  const beforeGrowth = {
    ownedNonRothIraBalancesBeforeGrowth: Object.fromEntries(
      pass.annualIdKeyedBalances
        .filter(({ account }) => pass.isAggregatedIraThisYear(account))
        .map(({ account, balance }) => [account.id, balance]),
    ),
    ownedNonRothIraPhysicalBalancesBeforeGrowth: physical(({ balance }) => balance),
    ownedNonRothIraPhysicalOpeningBalances: physical(
      (_row, index) => pass.startOfYearPositionalBalances[index] ?? 0,
    ),
  };

  const growth = annualPostSolveAccountGrowth(pass);
  for (const [
    index,
    { marketClosingBalance, reinvestedYield, driftedWeights },
  ] of growth.rows.entries()) {
    // The growth rows are in the order of `balances`, so the index finds the row. It is changed in
    // place, and the references held in `owned` therefore see the new balance.
    const row = balances[index] as BalanceRow;
    row.balance = marketClosingBalance + reinvestedYield;
    // Reinvested yield raises the cost basis of taxable accounts only. With 1,000 at 10 percent,
    // of which 2 are distributed and reinvested, the balance becomes 1,080 + 20 = 1,100 and a
    // basis of 100 becomes 120.
    if (row.account.type === 'taxable') row.costBasis += reinvestedYield;
    const track = allocationTrack[index];
    // Rows without an allocation track, or without drifted weights, keep what they have.
    if (track && driftedWeights) track.weights = driftedWeights;
  }
  return {
    ...beforeGrowth,
    priorYearPortfolioReturnPct: growth.priorYearPortfolioReturnPct,
    ownedNonRothIraPostGrowthSource: {
      status: 'postGrowthOwnedNonRothIraBalancesCaptured',
      captureBoundary: 'afterAllAnnualTransactionsAndGrowthBeforeYearResultPublication',
      annualObservationValidation: 'notRun',
      planId: pass.planId,
      taxYear: pass.year,
      ownerPools: ownerPools(
        pass,
        physical(({ balance }) => balance),
      ),
    },
  };
}

/**
 * The pools of owned IRAs by owner, with the annuities that they paid for. An owner without an IRA
 * in `balances` has no pool, even with an annuity.
 */
function ownerPools(
  pass: PostGrowthYear,
  closing: readonly PhysicalIraBalance[],
): OwnedNonRothIraPool[] {
  // A missing owner becomes null, which is a group of its own.
  const ownerOf = ({ balanceIndex }: PhysicalIraBalance) =>
    pass.balances[balanceIndex]?.account.ownerPersonId ?? null;
  // Grouping keeps the rows in the order of `balances` and the sort is stable, so rows with the
  // same account id stay in that order within their pool.
  return [...Map.groupBy(closing, ownerOf)]
    .sort(([a], [b]) => compareOwners(a, b))
    .map(([ownerPersonId, rows]) => ({
      ownerPersonId,
      accountBalances: rows.toSorted((a, b) =>
        compareCodeUnits(a.sourceAccountId, b.sourceAccountId),
      ),
      annuityContractValues: annuityContractValues(pass, ownerPersonId),
    }));
}

function annuityContractValues(
  pass: PostGrowthYear,
  ownerPersonId: string | null,
): OwnedNonRothIraPool['annuityContractValues'] {
  // Contracts without a current value are dropped. One without a value at the start of the year
  // stays and opens at 0.
  return pass.annuityStagingCandidates
    .filter(
      (candidate) =>
        candidate.ownerPersonId === ownerPersonId &&
        pass.annuityContractValue.has(candidate.contract.id),
    )
    .map(({ contract, funding }) => ({
      annuityAccountId: contract.id,
      fundingAccountId: funding.id,
      contractValueOpeningPlanDollars: pass.startOfYearAnnuityContractValue.get(contract.id) ?? 0,
      contractValuePlanDollars: pass.annuityContractValue.get(contract.id) ?? 0,
    }))
    .sort((a, b) => compareCodeUnits(a.annuityAccountId, b.annuityAccountId));
}

function compareOwners(a: string | null, b: string | null): number {
  // Null sorts first: for null and 'ann' this gives 0 - 1 = -1. Two nulls give 0.
  if (a === null || b === null) return Number(a !== null) - Number(b !== null);
  return compareCodeUnits(a, b);
}
