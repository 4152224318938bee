import type { ParameterPack } from '../../params/lawPack.ts';
import { beneficiaryRemainingLifeExpectancy } from '../required/lifeExpectancyDivisors.ts';
import { TEN_YEAR_RULE } from './inheritedRegimeMatrix.ts';

/**
 * What leaves an inherited account in a year under the approximation that is labelled as one: it
 * stands in for the rules of accounts whose own cannot be told.
 */
export function inheritedForcedAmount({
  pack,
  year,
  ownerDeathYear,
  decedentHadStartedRmds,
  balance,
  startBalance,
  beneficiaryAge,
}: {
  readonly pack: ParameterPack;
  readonly year: number;
  readonly ownerDeathYear: number;
  readonly decedentHadStartedRmds: boolean;
  readonly balance: number;
  /** At the end of the year before. */
  readonly startBalance: number;
  /** Attained in the year. */
  readonly beneficiaryAge: number;
}): number {
  if (balance <= 0 || year <= ownerDeathYear) return 0;
  if (year >= ownerDeathYear + TEN_YEAR_RULE) return balance;
  if (!decedentHadStartedRmds) return 0;
  const divisor = beneficiaryRemainingLifeExpectancy(pack, {
    year,
    ownerDeathYear,
    beneficiaryAge,
  });
  return divisor <= 0 ? balance : Math.min(balance, startBalance / divisor);
}
