import { runtimeOccurrenceKey } from '../journal/runtimeJournal.ts';
import { isAggregatedIra } from '../model/aggregatedIra.ts';
import type { BalanceAccount } from '../model/balanceAccounts.ts';
import type { Pension, PensionLumpSumOffer } from '../model/guaranteedIncome.ts';
import { type GuaranteedIncomeYear, ownersLastYear } from './guaranteedIncomeYear.ts';

export interface RolloverYear
  extends Pick<GuaranteedIncomeYear, 'accounts' | 'year' | 'people' | 'lifeAgeOf'> {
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

/**
 * The pensions that are paid out at once in a year, straight into a retirement account, untaxed.
 */
export function pensionLumpSumRollovers(input: RolloverYear): PensionLumpSumRollover[] {
  return input.accounts.flatMap((account) =>
    account.type === 'pension' ? (rolloverOf(account, input) ?? []) : [],
  );
}

function rolloverOf(
  pension: Pension,
  { year, balances, ...household }: RolloverYear,
): PensionLumpSumRollover | null {
  const lumpSum = chosenLumpSum(pension, household);
  if (lumpSum?.electionYear !== year) return null;
  const { id: pensionAccountId } = pension;
  const { amount, rolloverAccountId } = lumpSum;
  const destinationIndex = balances.findIndex(({ account }) => account.id === rolloverAccountId);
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

/**
 * The lump sum that is paid instead of a pension. Null if nobody chose it, or if the owner dies too
 * early to choose.
 */
export function chosenLumpSum(
  pension: Pension,
  household: Pick<GuaranteedIncomeYear, 'people' | 'lifeAgeOf'>,
): (PensionLumpSumOffer & { readonly rolloverAccountId: string }) | null {
  const { lumpSumOffer, lumpSumElection } = pension;
  if (lumpSumOffer === undefined || lumpSumElection === undefined) return null;
  if (lumpSumOffer.electionYear > ownersLastYear(pension, household)) return null;
  return { ...lumpSumOffer, ...lumpSumElection };
}
