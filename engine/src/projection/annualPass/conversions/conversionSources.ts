import type { IraProRata } from '../../../ira/basis/iraProRata.ts';
import {
  isConvertibleToRoth,
  rothConversionSourceContextForPerson,
} from '../../../ira/convertibleToRoth.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS as TOLERANCE } from '../../../model/exactCents.ts';
import type { ForcedDistributions } from '../forcedDistributions/forcedDistributions.ts';
import type { BalanceRow } from '../passState.ts';
import type { YearOfRun } from '../yearFacts.ts';

/** An account that can be converted, and how much of a dollar out of it is taxed. */
export interface ConversionSource {
  readonly balance: number;
  readonly taxableFraction: number;
}

export function isConvertibleThisYear(
  { personById, primary, year }: YearOfRun,
  account: BalanceAccount,
): boolean {
  const owner = personById.get(account.ownerPersonId ?? primary.id);
  return isConvertibleToRoth(account, rothConversionSourceContextForPerson(owner, year));
}

/** Among which a household's conversion is shared. */
export function balancesForConversion({
  annualIdKeyedBalances,
  convertsOnlyIras,
}: YearOfRun): readonly BalanceRow[] {
  if (!convertsOnlyIras) return annualIdKeyedBalances;
  return annualIdKeyedBalances.filter(
    ({ account }) => account.type !== 'traditional' || account.kind === 'ira',
  );
}

/** In the order in which they are converted. */
export function conversionSources(
  year: YearOfRun,
  iraProRata: ReadonlyMap<string, IraProRata>,
  forced: ForcedDistributions,
): ConversionSource[] {
  return balancesForConversion(year)
    .filter(({ account }) => isConvertibleThisYear(year, account))
    .map(({ account, balance }) => {
      const pool = forced.owned.isAggregatedIraThisYear(account)
        ? iraProRata.get(account.ownerPersonId ?? year.primary.id)
        : undefined;
      return { balance, taxableFraction: conversionTaxableFraction(pool) };
    });
}

export function conversionTaxableFraction(pool: IraProRata | undefined): number {
  return pool && pool.basis > 0 ? 1 - pool.nontaxableFraction : 1;
}

/** What has to be converted so that so much of it is taxed. */
export function grossAmountForTaxable(
  sources: readonly ConversionSource[],
  taxableTarget: number,
): number {
  let remaining = Math.max(0, taxableTarget);
  let gross = 0;
  for (const { balance, taxableFraction } of sources) {
    if (taxableFraction <= 0) {
      gross += balance;
      continue;
    }
    const take = Math.min(balance, remaining / taxableFraction);
    gross += take;
    remaining -= take * taxableFraction;
    if (remaining <= TOLERANCE) return gross;
  }
  return remaining > TOLERANCE ? gross + remaining : gross;
}
