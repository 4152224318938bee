import {
  type AnnualRetirementRuntimeEventKind,
  type RuntimeDebit,
  recordAccountMovement,
  recordAnnualRetirementRuntimeApplication,
} from '../../../journal/runtimeJournal.ts';
import type { BalanceRow, PassState } from '../passState.ts';

/** An IRA distribution whose after-tax share is determined only when the year's gifts are known. */
export interface DeferredDistribution {
  readonly ownerId: string;
  readonly amount: number;
  readonly occurrenceKind: 'ownedIraRmd' | 'automaticSeppDistribution';
  readonly producerOccurrenceKey: string;
  readonly sourceAccountId: string;
  readonly mutationOrdinal: number;
}

/**
 * A distribution as state taxes need it: what left an account, and how much of it is income. An
 * amount is missing if another row or `rmdTakeByAccount` contains it.
 */
export interface StateDistribution {
  readonly accountId: string;
  readonly gross?: number;
  readonly taxable?: number;
}

/** Takes money out of an account, and writes it into the year's journal. */
export function debitAccount(
  state: PassState,
  row: BalanceRow,
  amount: number,
  kind: AnnualRetirementRuntimeEventKind,
  ...producer: readonly string[]
): { readonly producerOccurrenceKey: string; readonly balanceBefore: number } {
  const balanceBefore = row.balance;
  row.balance = balanceBefore - amount;
  const producerOccurrenceKey = recordAccountMovement(
    state,
    kind,
    row.account,
    amount,
    ...producer,
  );
  return { producerOccurrenceKey, balanceBefore };
}

/**
 * Does the same as `debitAccount` for one of an owner's traditional IRAs, and also records the
 * debit for the owner's Form 8606.
 */
export function debitOwnedIra(
  state: PassState,
  row: BalanceRow,
  amount: number,
  kind: AnnualRetirementRuntimeEventKind,
  simulatorPhase: RuntimeDebit['simulatorPhase'],
  ...producer: readonly string[]
): RuntimeDebit {
  const { producerOccurrenceKey, balanceBefore } = debitAccount(
    state,
    row,
    amount,
    kind,
    ...producer,
  );
  return recordAnnualRetirementRuntimeApplication<RuntimeDebit>(state, {
    applicationKind: 'debit',
    producerOccurrenceKey,
    simulatorPhase,
    ownerPersonId: row.account.ownerPersonId,
    sourceAccountId: row.account.id,
    sourceBalanceBeforePlanDollars: balanceBefore,
    appliedAmountPlanDollars: amount,
    sourceBalanceAfterPlanDollars: row.balance,
  });
}
