import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import { parseCivilIsoDate } from '../../params/civilDates.ts';
import type { PromotionIssue } from '../types/promotion.ts';

const SCHEDULE = 'plan.strategies.retirementActions';

/**
 * The first fault in a plan's own actions that keeps others from being added. Null if there is
 * none.
 */
export function namedScheduleIssue(
  actions: readonly RetirementActionRequest[],
): PromotionIssue | null {
  for (const [index, action] of actions.entries()) {
    const field = `${SCHEDULE}.${index}`;
    if (!('executionSequence' in action)) {
      return {
        kind: 'nonCurrentRetirementActionSchedule',
        field,
        detail: `The preserved retirement-action schedule contains non-current action kind "${action.kind}"; legacy aggregate actions must be reviewed and sourced before an identity-complete candidate can be built.`,
      };
    }
    const { kind, year, executionDate } = action;
    const isWithdrawal = kind === 'ordinaryWithdrawal';
    const isPlaced =
      executionDate === undefined ? isWithdrawal : isCivilDateIn(executionDate, year);
    if (isPlaced) continue;
    return {
      kind: 'invalidRetirementActionSchedule',
      field: `${field}.executionDate`,
      detail: isWithdrawal
        ? 'A dated ordinary withdrawal must carry a canonical civil date in its action year.'
        : 'Every preserved Roth conversion and QCD requires a canonical execution date in its action year.',
    };
  }
  return null;
}

export const isCivilDateIn = (date: string, year: number): boolean =>
  parseCivilIsoDate(date)?.year === year;

/**
 * Reports the first action whose `executionSequence` is taken by an earlier action of the same day
 * or, without a date, of the same year. No sequence is ever changed to make room.
 */
export function executionSlotConflict(
  actions: readonly RetirementActionRequest[],
): PromotionIssue | null {
  const taken = new Map<string, number>();
  for (const [index, action] of actions.entries()) {
    if (!('executionSequence' in action)) continue;
    const { year, executionDate, executionSequence } = action;
    const group = executionDate === undefined ? `undated:${year}` : `dated:${executionDate}`;
    const slot = `${group} ${executionSequence}`;
    const first = taken.get(slot);
    if (first !== undefined) {
      return {
        kind: 'invalidConversionIntent',
        field: `${SCHEDULE}.${index}.executionSequence`,
        detail: `Execution group ${group} and sequence ${executionSequence} are already used by action index ${first}; the adapter will not invent a replacement sequence.`,
      };
    }
    taken.set(slot, index);
  }
  return null;
}
