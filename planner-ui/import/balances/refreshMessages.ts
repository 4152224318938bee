import { countOf } from '../../explain/countOf.ts';

const NO_UNDO = ' No undo record could be saved in this browser.';

interface AppliedRefresh {
  readonly brokerName: string;
  /** How many accounts were updated. */
  readonly applied: number;
  /** How many accounts have a row that was held back, because an adviser has set their value. */
  readonly held: number;
  readonly hasUndo: boolean;
}

export function appliedMessage({ brokerName, applied, held, hasUndo }: AppliedRefresh): string {
  const selected = countOf(held, 'selected account');
  if (applied > 0) {
    const left = held > 0 ? ` ${selected} ${wasOrWere(held)} left unchanged, ${BY_ADVISER}.` : '';
    return `Updated ${countOf(applied, 'account')} from the ${brokerName} file: balances, plus cost basis where the file carried it. Review taxable accounts whose basis the file lacked.${left}${hasUndo ? '' : NO_UNDO}`;
  }
  if (held === 0) return 'No accounts were assigned, so nothing changed.';
  return `No balances were applied. ${selected} ${isOrAre(held)} ${BY_ADVISER}. Use “Allow this refresh” to update one deliberately.`;
}

interface RestoredBalances {
  readonly sourceLabel: string;
  readonly restored: number;
  /** How many accounts the plan does not have any more. */
  readonly gone: number;
  readonly held: number;
  readonly hasUndo: boolean;
}

export function restoredMessage(outcome: RestoredBalances): string {
  const { sourceLabel, restored, gone, held, hasUndo } = outcome;
  const left =
    held > 0
      ? ` ${countOf(held, 'account')} ${wasOrWere(held)} left unchanged, ${BY_ADVISER}.`
      : '';
  if (restored === 0) {
    const missing =
      gone > 0 ? ` ${countOf(gone, 'account')} ${isOrAre(gone)} no longer in this plan.` : '';
    return `No balances were restored from ${sourceLabel}.${missing}${left}`;
  }
  const skipped = gone > 0 ? ` Skipped ${countOf(gone, 'deleted account')}.` : '';
  return `Restored previous balances for ${countOf(restored, 'account')} from ${sourceLabel}.${hasUndo ? '' : NO_UNDO}${skipped}${left}`;
}

const BY_ADVISER = 'protected by advisor overrides';

const isOrAre = (count: number) => (count === 1 ? 'is' : 'are');
const wasOrWere = (count: number) => (count === 1 ? 'was' : 'were');
