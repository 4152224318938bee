/*
 * Splits conversion draws into taxed and after-tax parts. The draws are taken in order, and those
 * from aggregated IRAs use up their owner's basis as they go, so a different order can shift
 * taxable amounts between accounts.
 */
import { addAmount } from '../../../foundation/addAmount.ts';
import { type IraProRata, splitIraDistribution } from '../../../ira/basis/iraProRata.ts';

export interface ConvertedAmount {
  readonly accountId: string;
  readonly ownerPersonId: string;
  readonly amount: number;
  readonly aggregatedIra: boolean;
}

export interface ConversionCharacter {
  /** Keyed by account id, like `grossAmounts`. */
  readonly taxable: ReadonlyMap<string, number>;
  readonly grossAmounts: ReadonlyMap<string, number>;
  readonly taxableTotal: number;
}

/**
 * How much of a conversion would be taxed, given the after-tax money that is left in the owners'
 * IRAs.
 */
export function characterizeStateConversionCandidate(
  draws: readonly ConvertedAmount[],
  openingBasis: ReadonlyMap<string, IraProRata>,
  taxableFraction: (ownerPersonId: string) => number,
): ConversionCharacter {
  // Builds new pools, so that a trial leaves `openingBasis` unchanged. The fraction comes from
  // `taxableFraction`, not from the opening entry.
  const pools = new Map(
    Array.from(openingBasis, ([ownerId, { basis }]) => [
      ownerId,
      { basis, nontaxableFraction: 1 - taxableFraction(ownerId) },
    ]),
  );
  const taxable = new Map<string, number>();
  const grossAmounts = new Map<string, number>();
  let taxableTotal = 0;
  for (const { accountId, ownerPersonId, amount, aggregatedIra } of draws) {
    const pool = aggregatedIra ? pools.get(ownerPersonId) : undefined;
    const split = pool && splitIraDistribution(pool, amount);
    // The next draw of this owner must see the reduced basis, or the same after-tax money would
    // count twice.
    if (split) pools.set(ownerPersonId, split.next);
    // Without a pool the whole draw is taxed.
    const taxed = split?.taxable ?? amount;
    addAmount(taxable, accountId, taxed);
    addAmount(grossAmounts, accountId, amount);
    taxableTotal += taxed;
  }
  return { taxable, grossAmounts, taxableTotal };
}
