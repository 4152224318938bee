import {
  isConvertibleToRoth,
  rothConversionSourceContextForPerson,
} from '../ira/convertibleToRoth.ts';
import type { BalanceAccount } from '../model/balanceAccounts.ts';
import type { Plan } from '../model/planSchema.ts';
import {
  type AccountBalance,
  allocateAggregateRothConversionByOwner,
  type ConversionAllocation,
} from '../projection/annualPass/conversions/conversionAllocation.ts';
import type { YearResult } from '../projection/yearResult.ts';

/**
 * How much a projected year was asked to convert, and the balances by which that was divided among
 * the owners.
 */
export interface YearAllocation {
  readonly year: number;
  readonly desiredPlanDollars: number;
  readonly balances: Readonly<Record<string, number>>;
}

/** Null for a year in which the plan's conversion strategy asked for nothing. */
export function allocationOf({
  year,
  aggregateRothConversionAllocationDesired: desiredPlanDollars,
  aggregateRothConversionAllocationBalances: balances,
}: YearResult): YearAllocation | null {
  if (desiredPlanDollars === undefined || balances === undefined) return null;
  return { year, desiredPlanDollars, balances };
}

/** The accounts as they are owned in a year: a survivor owns what the late spouse had. */
export function ownedInYear(
  accounts: readonly BalanceAccount[],
  year: YearResult,
): readonly BalanceAccount[] {
  const ownerPersonId = survivorIn(year);
  return ownerPersonId === null ? accounts : accounts.map((row) => ({ ...row, ownerPersonId }));
}

function survivorIn({ people }: YearResult): string | null {
  const [survivor, ...others] = people.filter(({ alive }) => alive);
  const isAlone = survivor !== undefined && others.length === 0 && people.length > 1;
  return isAlone ? survivor.personId : null;
}

/** Shares a year's conversion among the owners of the given accounts, as the projection does. */
export function ownerSplit(
  { household: { people } }: Plan,
  accounts: readonly BalanceAccount[],
  { year, desiredPlanDollars, balances }: YearAllocation,
): ConversionAllocation<AccountBalance> {
  const primaryPersonId = people[0]?.id ?? '';
  return allocateAggregateRothConversionByOwner({
    balances: accounts.flatMap((account) => {
      const balance = balances[account.id];
      return balance === undefined ? [] : [{ account, balance }];
    }),
    desiredPlanDollars,
    primaryPersonId,
    isConvertible: (account) => {
      const owner = people.find(({ id }) => id === (account.ownerPersonId ?? primaryPersonId));
      return isConvertibleToRoth(account, rothConversionSourceContextForPerson(owner, year));
    },
  });
}
