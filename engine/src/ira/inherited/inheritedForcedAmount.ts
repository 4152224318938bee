import type { ParameterPack } from '../../params/lawPack.ts';
import { beneficiaryRemainingLifeExpectancy } from '../required/lifeExpectancyDivisors.ts';
import { TEN_YEAR_RULE } from './inheritedRegimeMatrix.ts';

/**
 * The yearly distribution of an inherited account whose own rules cannot be determined. It is an
 * approximation, and results label it as one.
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
  /** The balance at the end of the year before. */
  readonly startBalance: number;
  /** The age that the beneficiary attains in the year. */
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
