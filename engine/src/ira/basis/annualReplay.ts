import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import { asUsdCents, type UsdCents } from '../../model/fieldKinds.ts';
import type { BasisEffect } from './basisEffects.ts';
import { exactSum, requireCents } from './basisEvidenceFields.ts';
import {
  type AnnualIraBasisAllocationEvidence,
  type AnnualIraBasisRatio,
  allocateAnnualIraBasis,
  NOT_APPLICABLE_RATIO,
} from './basisLineAllocation.ts';
import { type CapturedIraYear, ownedIraMovementsOf, yearEndIraValue } from './ownedIraMovements.ts';

/** An owner's Form 8606 of a projected year, recalculated from the year's recorded movements. */
interface OwnerIraReplay {
  readonly ownerPersonId: string;
  readonly taxYear: number;
  readonly openingBasisAmount: UsdCents;
  readonly yearEndValueAmount: UsdCents;
  readonly annualBasisRatio: AnnualIraBasisRatio;
  readonly line7AllocationEvidence: AnnualIraBasisAllocationEvidence;
  readonly line8AllocationEvidence: AnnualIraBasisAllocationEvidence;
  /**
   * The opening basis less the untaxed parts of both lines. It is never negative, because a replay
   * that would make it so is given up.
   */
  readonly nextYearOpeningBasisAmount: UsdCents;
}

export interface AnnualIraReplay {
  readonly taxYear: number;
  readonly ownerReplays: readonly OwnerIraReplay[];
}

/**
 * The final replay of a year. It taxes each movement as the year did, to within a dollar. Each
 * owner's part has an id derived from its contents.
 */
export interface SettledIraReplay extends AnnualIraReplay {
  readonly ownerReplays: readonly (OwnerIraReplay & { readonly replayEvidenceId: string })[];
}

/**
 * The id is derived from the plan id and the replay before the id is added, so it covers the
 * allocations of both lines too.
 */
export function settledIraReplay(
  planId: string,
  { taxYear, ownerReplays }: AnnualIraReplay,
): SettledIraReplay {
  return {
    taxYear,
    ownerReplays: ownerReplays.map((replay) => ({
      ...replay,
      replayEvidenceId: deriveActionStructuralId('projection-owned-ira-replay-owner-year', [
        planId,
        replay,
      ]),
    })),
  };
}

/**
 * Recalculates a year's Form 8606 of each owner with after-tax money in traditional IRAs. Null if
 * rounding would return more of that money than an owner has; the year then keeps its own estimate.
 */
export function replayOwnedIraYear(
  year: CapturedIraYear,
  openingBasisByOwner: ReadonlyMap<string, UsdCents>,
  primaryPersonId: string,
): AnnualIraReplay | null {
  const { taxYear } = year.retirementRuntimeSource;
  const ownerReplays: OwnerIraReplay[] = [];
  // Only owners in this map are replayed. If one of them fails, the whole year is null, so that no
  // year is part replay and part estimate.
  for (const [ownerId, basis] of openingBasisByOwner) {
    const replay = replayOwner(year, ownerId, basis, primaryPersonId);
    if (replay === null) return null;
    ownerReplays.push(replay);
  }
  // Sorting by code units makes the result independent of the order of the map and of the locale.
  ownerReplays.sort((a, b) => compareCodeUnits(a.ownerPersonId, b.ownerPersonId));
  return { taxYear, ownerReplays };
}

function replayOwner(
  year: CapturedIraYear,
  ownerPersonId: string,
  openingBasisAmount: UsdCents,
  primaryPersonId: string,
): OwnerIraReplay | null {
  const { planId, taxYear } = year.retirementRuntimeSource;
  const { line7, line8 } = ownedIraMovementsOf(year, ownerPersonId, primaryPersonId);
  const grossOf = (entries: typeof line7) =>
    requireCents(exactSum(entries.map(({ grossAmount }) => asUsdCents(grossAmount))), 'A line');
  const line7Gross = grossOf(line7);
  const line8Gross = grossOf(line8);
  const yearEnd = yearEndIraValue(year, ownerPersonId, primaryPersonId);
  // The ratio spreads basis over all that the IRAs held: what remains at the end of the year and
  // what left during it. With 1,200 cents remaining, 300 distributed and 300 converted, a basis of
  // 600 gives 600 / 1,800, or a third.
  const denominator = requireCents(yearEnd + exactSum([line7Gross, line8Gross]), 'All IRAs');
  // A denominator of 0 means that both lines are 0 as well, so the allocation never meets a
  // positive amount without a ratio. Basis above the denominator is capped, because a ratio above
  // 1 is refused: 500 against 400 becomes 400 / 400, and the other 100 cents carry over.
  const annualBasisRatio: AnnualIraBasisRatio =
    denominator === 0
      ? NOT_APPLICABLE_RATIO
      : {
          representation: 'exactMinorUnitRational',
          numeratorMinorUnits: asUsdCents(Math.min(openingBasisAmount, denominator)),
          denominatorMinorUnits: denominator,
          intermediateArithmetic: 'bigintRational',
        };
  const line = {
    poolId: deriveActionStructuralId('projection-owned-non-roth-ira-pool', [planId, ownerPersonId]),
    taxYear,
    annualBasisRatio,
  };
  const line7AllocationEvidence = allocateAnnualIraBasis({
    ...line,
    calculationScope: 'form8606Line7Distributions',
    annualGrossAmount: line7Gross,
    entries: line7,
  });
  const line8AllocationEvidence = allocateAnnualIraBasis({
    ...line,
    calculationScope: 'form8606Line8NetConversions',
    annualGrossAmount: line8Gross,
    entries: line8,
  });
  // Each line is rounded on its own, so together they can return a cent too much. With a basis of
  // 1 cent, nothing left at the end of the year and 1 cent on each line, the ratio is 1 / 2. Both
  // halves round up to 1, which leaves 1 - 1 - 1 = -1.
  const left =
    openingBasisAmount -
    line7AllocationEvidence.annualNontaxableBasisAmount -
    line8AllocationEvidence.annualNontaxableBasisAmount;
  if (left < 0) return null;
  return {
    ownerPersonId,
    taxYear,
    openingBasisAmount,
    yearEndValueAmount: requireCents(yearEnd, 'The end of a year'),
    annualBasisRatio,
    line7AllocationEvidence,
    line8AllocationEvidence,
    nextYearOpeningBasisAmount: asUsdCents(left),
  };
}

/** How each movement is taxed. `settleIraBasis` assumes this when it runs the year again. */
export function basisEffectsOf({ taxYear, ownerReplays }: AnnualIraReplay): BasisEffect[] {
  // Within an owner, distributions come before conversions. A movement of zero has no allocation
  // row and therefore no effect.
  return ownerReplays.flatMap(
    ({ ownerPersonId, line7AllocationEvidence, line8AllocationEvidence }) =>
      [line7AllocationEvidence, line8AllocationEvidence].flatMap(
        ({ calculationScope, allocations }) =>
          allocations.map(
            (allocation): BasisEffect => ({
              taxYear,
              ownerPersonId,
              calculationScope,
              actionId: allocation.actionId,
              allocationId: allocation.allocationId,
              sourceAccountId: allocation.sourceAccountId,
              grossAmount: allocation.grossAmount,
              basisReturnAmount: allocation.allocatedBasisAmount,
              ordinaryIncomeAmount: allocation.taxableAmount,
            }),
          ),
      ),
  );
}
