import { runtimeOccurrenceKey } from '../journal/runtimeJournal.ts';
import type { Account } from '../model/accounts.ts';
import { isAggregatedIra } from '../model/aggregatedIra.ts';
import type { BalanceAccount } from '../model/balanceAccounts.ts';
import type { Pension } from '../model/guaranteedIncome.ts';

export interface RolloverYear {
  readonly accounts: readonly Account[];
  readonly year: number;
  readonly balances: readonly { readonly account: BalanceAccount }[];
}

export interface PensionLumpSumRollover {
  readonly pensionAccountId: string;
  /** The place of the destination among the balances. */
  readonly destinationIndex: number;
  readonly destinationAccountId: string;
  readonly amount: number;
  readonly ownerPersonId: string | null;
  /** Null where no pre-tax account is credited. */
  readonly runtime: {
    readonly producerOccurrenceKey: string;
    /** Whether the money joins the owner's IRAs, which are taxed as one. */
    readonly creditsAggregatedIra: boolean;
  } | null;
  readonly record: {
    readonly pensionAccountId: string;
    readonly destinationAccountId: string;
    readonly ownerPersonId: string | null;
    readonly amount: number;
  };
}

/** The pensions that are paid out at once in a year, straight into a retirement account, untaxed. */
export function pensionLumpSumRollovers(input: RolloverYear): PensionLumpSumRollover[] {
  return input.accounts.flatMap((account) =>
    account.type === 'pension' ? (rolloverOf(account, input) ?? []) : [],
  );
}

function rolloverOf(
  { id: pensionAccountId, lumpSumOffer, lumpSumElection }: Pension,
  { year, balances }: RolloverYear,
): PensionLumpSumRollover | null {
  if (lumpSumElection === undefined || lumpSumOffer?.electionYear !== year) return null;
  const { amount } = lumpSumOffer;
  const destinationIndex = balances.findIndex(
    ({ account }) => account.id === lumpSumElection.rolloverAccountId,
  );
  const destination = balances[destinationIndex]?.account;
  if (destination === undefined) return null;
  const { id: destinationAccountId, ownerPersonId } = destination;
  return {
    pensionAccountId,
    destinationIndex,
    destinationAccountId,
    amount,
    ownerPersonId,
    runtime:
      amount > 0 && destination.type === 'traditional'
        ? {
            producerOccurrenceKey: runtimeOccurrenceKey(
              'rolloverInflow',
              pensionAccountId,
              destinationAccountId,
            ),
            creditsAggregatedIra: isAggregatedIra(destination),
          }
        : null,
    record: { pensionAccountId, destinationAccountId, ownerPersonId, amount },
  };
}
