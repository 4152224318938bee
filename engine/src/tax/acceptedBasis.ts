import { isNonNegativeNumber } from './amounts.ts';
import { isSameState } from './evidenceMarks.ts';
import type { HsaAccountYearFact, NjIraOwnerPool } from './hsaAndNjIraYearFacts.ts';
import { type KnownMoney, knownAmount, unknownAmount } from './knownMoney.ts';
import type { RetirementDistributionFact } from './retirementDistributionFacts.ts';
import type { PlanWithStateFacts } from './storedStateFacts.ts';
import type { StateBasisPool, TaxComputation } from './taxComputation.ts';

/**
 * A pool of basis (money that a state has taxed already) at the end of a year, from that year's
 * accepted tax result. Pools of pensions can also come from `openingPensionBasis` and
 * `withUntouchedPensionBasis`.
 */
export interface AcceptedBasisSnapshot extends StateBasisPool {
  readonly taxYear: number;
}

type Snapshots = readonly AcceptedBasisSnapshot[];

/**
 * The kind of pension pool in each state that tracks the basis of pensions. Other states have none.
 */
const PENSION_POOL_KINDS: Readonly<Record<string, StateBasisPool['kind']>> = {
  MA: 'pension',
  VA: 'eligiblePlan',
  UT: 'otherState401a',
};

/**
 * Each `applyAccepted…` function adds to a year's facts the basis that is left from the year
 * before. If `snapshots` has no earlier pool, the facts stay as they are. If it has one, but no
 * complete one of the year before, the basis is unknown. In a year with a move, call
 * `applyAcceptedPensionBasisToYearFacts` for each state, because the old one still taxes its
 * months.
 */
export function applyAcceptedPensionBasisToYearFacts(
  facts: readonly RetirementDistributionFact[] | undefined,
  state: string,
  year: number,
  snapshots: Snapshots,
): readonly RetirementDistributionFact[] | undefined {
  const kind = PENSION_POOL_KINDS[state.toUpperCase()];
  if (kind === undefined) return facts;
  return facts?.map((fact) => {
    const { knownPreviouslyTaxedBasis: _, ...others } = fact;
    const { accountId, ownerPersonId, sourceOwnerPersonId = ownerPersonId } = fact;
    const basisLeftTo = (personId: string) =>
      basisLeft(snapshots, year, { state, accountId, ownerPersonId: personId, kind });
    // In a survivor's first year the pool is still that of the deceased.
    const basis = basisLeftTo(ownerPersonId) ?? basisLeftTo(sourceOwnerPersonId);
    if (basis === null) return fact;
    return basis.known ? { ...others, knownPreviouslyTaxedBasis: basis.amount } : others;
  });
}

export function applyAcceptedHsaBasisToYearFacts(
  facts: readonly HsaAccountYearFact[] | undefined,
  state: string,
  year: number,
  snapshots: Snapshots,
): readonly HsaAccountYearFact[] | undefined {
  return facts?.map((fact) => {
    const { accountId, ownerPersonId } = fact;
    const stateBasisBeforeYear = basisLeft(snapshots, year, { state, accountId, ownerPersonId });
    return stateBasisBeforeYear === null ? fact : { ...fact, stateBasisBeforeYear };
  });
}

/**
 * An owner's contributions to traditional IRAs for the year, which add to the basis. By law, New
 * Jersey taxes them. The calculated state tax does not include that.
 */
export interface NjIraAddition {
  readonly ownerPersonId: string;
  readonly amount: KnownMoney;
}

export function applyAcceptedNjIraBasisToYearFacts(
  pools: readonly NjIraOwnerPool[] | undefined,
  year: number,
  snapshots: Snapshots,
  additions: readonly NjIraAddition[] = [],
): readonly NjIraOwnerPool[] | undefined {
  return pools?.map((pool) => {
    const { ownerPersonId } = pool;
    const basis = basisLeft(snapshots, year, { state: 'NJ', ownerPersonId });
    if (basis === null) return pool;
    const added = onlyAddition(additions, ownerPersonId);
    const unrecoveredNjTaxedContributions =
      basis.known && added.known && hasConsistentFigures(pool)
        ? knownAmount(basis.amount + added.amount)
        : unknownAmount();
    return { ...pool, unrecoveredNjTaxedContributions };
  });
}

function onlyAddition(additions: readonly NjIraAddition[], ownerPersonId: string): KnownMoney {
  const [addition, ...others] = additions.filter((row) => row.ownerPersonId === ownerPersonId);
  return addition?.amount.known && others.length === 0 && isBasisAmount(addition.amount.amount)
    ? addition.amount
    : unknownAmount();
}

function hasConsistentFigures(pool: NjIraOwnerPool): boolean {
  return (
    pool.annualInputsComplete !== false &&
    Number.isFinite(pool.december31IraValue) &&
    Number.isFinite(pool.allAnnualDistributions)
  );
}

/**
 * What the states had taxed of each pension or retirement account before the first year, as the
 * plan stores it. If the plan stores several years, the latest up to `startYear` applies.
 */
export function openingPensionBasis(
  { stateTaxFacts }: Pick<PlanWithStateFacts, 'stateTaxFacts'>,
  startYear: number,
): Snapshots {
  const opening: AcceptedBasisSnapshot[] = [];
  const stated = (stateTaxFacts.basisPoolEvidence ?? [])
    .filter(({ taxYear }) => taxYear <= startYear)
    .sort((a, b) => b.taxYear - a.taxYear);
  for (const { state, accountId, ownerPersonId, kind, openingBasis } of stated) {
    if (kind === 'hsa' || kind === 'njIra' || openingBasis === undefined) continue;
    const pool = { state, accountId, ownerPersonId, kind };
    if (opening.some((snapshot) => isSamePool(snapshot, pool))) continue;
    opening.push({
      ...pool,
      status: 'complete',
      closingBasis: openingBasis,
      taxYear: startYear - 1,
    });
  }
  return opening;
}

/**
 * Carries basis over a year whose tax result has no pool for it. An account that paid nothing keeps
 * its basis. If an account paid while the household lived in another state, only a basis of 0 is
 * kept, because nothing of it can be used up.
 */
export function withUntouchedPensionBasis(
  year: number,
  distributions: readonly Pick<RetirementDistributionFact, 'accountId'>[],
  snapshots: Snapshots,
): Snapshots {
  const paying = new Set(distributions.map(({ accountId }) => accountId));
  const ofYear = snapshots.filter(({ taxYear }) => taxYear === year);
  const untouched = snapshots.filter(
    (snapshot) =>
      snapshot.taxYear === year - 1 &&
      (snapshot.closingBasis === 0 || !paying.has(snapshot.accountId)) &&
      !ofYear.some((pool) => isSamePool(pool, snapshot)),
  );
  return [...snapshots, ...untouched.map((snapshot) => ({ ...snapshot, taxYear: year }))];
}

/**
 * Each `commitAccepted…` function replaces a year's snapshots with the pools of its accepted tax
 * result.
 */
export function commitAcceptedPensionBasis(
  year: number,
  { pensionBasisPools }: Pick<TaxComputation, 'pensionBasisPools'>,
  previous: Snapshots,
): Snapshots {
  return commitPools(year, pensionBasisPools, previous, withoutAdditions);
}

export function commitAcceptedNjIraBasis(
  year: number,
  { njIraBasisPools }: Pick<TaxComputation, 'njIraBasisPools'>,
  previous: Snapshots,
): Snapshots {
  return commitPools(year, njIraBasisPools, previous, withoutAdditions);
}

export function commitAcceptedHsaBasis(
  year: number,
  { hsaBasisPools }: Pick<TaxComputation, 'hsaBasisPools'>,
  previous: Snapshots,
): Snapshots {
  return commitPools(year, hsaBasisPools, previous, ({ basisAdded }) => basisAdded);
}

interface PoolIdentity {
  readonly state: string;
  readonly accountId?: string | undefined;
  readonly ownerPersonId: string;
  readonly kind?: StateBasisPool['kind'];
}

/** Null if `snapshots` has no such pool of an earlier year. */
function basisLeft(snapshots: Snapshots, year: number, pool: PoolIdentity): KnownMoney | null {
  let latest: AcceptedBasisSnapshot | null = null;
  for (const snapshot of snapshots) {
    if (snapshot.taxYear >= year || snapshot.taxYear <= (latest?.taxYear ?? 0)) continue;
    if (isSamePool(snapshot, pool)) latest = snapshot;
  }
  if (latest === null) return null;
  const { taxYear, status, closingBasis } = latest;
  return taxYear === year - 1 && status === 'complete' && isBasisAmount(closingBasis)
    ? knownAmount(closingBasis)
    : unknownAmount();
}

function isSamePool(one: PoolIdentity, other: PoolIdentity): boolean {
  return (
    one.ownerPersonId === other.ownerPersonId &&
    one.accountId === other.accountId &&
    one.kind === other.kind &&
    isSameState(one.state, other.state)
  );
}

/** A pool that does not add up, or that a result reports twice, leaves its basis unknown. */
function commitPools(
  year: number,
  pools: readonly StateBasisPool[] = [],
  previous: Snapshots,
  basisAdded: (pool: StateBasisPool) => number | undefined,
): Snapshots {
  const ofYear: AcceptedBasisSnapshot[] = [];
  for (const pool of pools) {
    const repeated = ofYear.findIndex((snapshot) => isSamePool(snapshot, pool));
    if (repeated !== -1) {
      ofYear[repeated] = incompleteSnapshot(pool, year);
    } else {
      const settled = addsUp(pool, basisAdded(pool));
      ofYear.push(settled ? { ...pool, taxYear: year } : incompleteSnapshot(pool, year));
    }
  }
  return [...previous.filter(({ taxYear }) => taxYear !== year), ...ofYear];
}

/** Only the pools of HSAs have `basisAdded`. For all others, it counts as 0. */
function withoutAdditions(): number {
  return 0;
}

const BALANCE_TOLERANCE = 0.000_001;

function addsUp(
  { status, openingBasis, basisConsumed, closingBasis }: StateBasisPool,
  basisAdded: number | undefined,
): boolean {
  return (
    status === 'complete' &&
    isBasisAmount(openingBasis) &&
    isBasisAmount(basisAdded) &&
    isBasisAmount(basisConsumed) &&
    isBasisAmount(closingBasis) &&
    Math.abs(openingBasis + basisAdded - basisConsumed - closingBasis) <= BALANCE_TOLERANCE
  );
}

function incompleteSnapshot(pool: StateBasisPool, taxYear: number): AcceptedBasisSnapshot {
  const { openingBasis, basisAdded, basisConsumed, closingBasis, ...identity } = pool;
  return { ...identity, status: 'incomplete', taxYear };
}

function isBasisAmount(amount: number | undefined): amount is number {
  return amount !== undefined && isNonNegativeNumber(amount);
}
