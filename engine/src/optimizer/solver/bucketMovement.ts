import type { AccountMovement, OptimizerProbe } from '../../projection/optimizerProbe.ts';
import type { BalanceBucket, BucketMovement } from '../types/input.ts';

type Buckets = ReadonlyMap<string, BalanceBucket>;

/** What the plan's `retirementActions` move in a year. Undefined if they move nothing. */
export function committedActionMovementForYear(
  buckets: Buckets,
  { committedActionAccountMovement, committedActionProceeds }: OptimizerProbe,
): BucketMovement | undefined {
  const subject = 'Committed retirement-action movement';
  return movementOf(buckets, committedActionAccountMovement, committedActionProceeds, subject);
}

/**
 * What recurring gifts, periodic payments, pension rollovers, and purchases of annuities and bond
 * ladders move in a year. Undefined if they move nothing.
 */
export function exogenousStrategyMovementForYear(
  buckets: Buckets,
  { exogenousStrategyAccountMovement, exogenousStrategyProceeds }: OptimizerProbe,
): BucketMovement | undefined {
  const subject = 'Exogenous strategy movement';
  return movementOf(buckets, exogenousStrategyAccountMovement, exogenousStrategyProceeds, subject);
}

const MEMBERS = {
  traditional: 'trad',
  inheritedTraditional: 'inheritedTrad',
  taxable: 'taxable',
  other: 'other',
} as const;

function movementOf(
  buckets: Buckets,
  entries: readonly AccountMovement[],
  proceeds: number,
  subject: string,
): BucketMovement | undefined {
  const movement = { trad: 0, inheritedTrad: 0, other: 0, taxable: 0, proceeds };
  for (const { accountId, amount } of entries) {
    const bucket = buckets.get(accountId);
    if (bucket === undefined) {
      throw new Error(
        `${subject} names account "${accountId}", which the optimizer carries in no balance bucket`,
      );
    }
    movement[MEMBERS[bucket]] += amount;
  }
  return Object.values(movement).some((amount) => amount !== 0) ? movement : undefined;
}
