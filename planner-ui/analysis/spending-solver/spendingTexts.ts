import { DEFAULT_RESOLUTION_DOLLARS } from '#engine/decisions/spendingSolver.ts';
import { diagnosticsWithoutUnpricedCreditSentence } from '#engine/decisions/spendingSolverDiagnostics.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { unpricedCreditSpendingNote } from '../../explain/unpricedCreditTexts.ts';
import type { SpendingAnswer } from './spendingAnswer.ts';

/** What the page says of an answer, in its order. */
export interface SpendingVerdict {
  readonly headline: string;
  /** How it compares with what the plan spends now, or why there is none. */
  readonly comparison: string;
  /** What else has to be known of it. */
  readonly notes: readonly string[];
}

export function spendingVerdict(answer: SpendingAnswer): SpendingVerdict {
  const { maxBaseAnnual, acaGrossPremiumYears, plan } = answer;
  const isFound = maxBaseAnnual !== null;
  const creditNote = unpricedCreditSpendingNote(answer, isFound, plan.expenses.healthcare);
  const notes = [
    ...(isFound ? notesOnAmount(answer) : []),
    ...diagnosticsWithoutUnpricedCreditSentence(answer.diagnostics),
    ...(creditNote !== null && acaGrossPremiumYears.length > 0 ? [creditNote] : []),
  ];
  return isFound
    ? {
        headline: `Up to ${fmtMoney(maxBaseAnnual)} a year, if markets stay steady`,
        comparison: comparisonWithPlan(answer, maxBaseAnnual),
        notes,
      }
    : { headline: 'No amount lasts as the plan stands', comparison: whyNone(answer), notes };
}

function comparisonWithPlan(answer: SpendingAnswer, most: number): string {
  const { currentBaseAnnual: current } = answer;
  const difference = fmtMoney(Math.abs(most - current));
  if (most === current) return 'That is what your plan spends now.';
  // The search ends this close to the limit. Where exactly depends on the amount it began with.
  if (sustainsCurrent(answer) && most - current < DEFAULT_RESOLUTION_DOLLARS) {
    return `Your plan spends ${fmtMoney(current)}, and hardly more would last.`;
  }
  if (most > current) return `That is ${difference} more than your plan spends now.`;
  return `Your plan spends ${fmtMoney(current)}, which is ${difference} too much to last.`;
}

/** The amount that is told may be up to a hundred below one that lasts, such as the present one. */
function sustainsCurrent(answer: SpendingAnswer): boolean {
  const passed = answer.feasibleBaseAnnual ?? answer.maxBaseAnnual ?? 0;
  return answer.sustainsCurrentBase ?? passed >= Math.round(answer.currentBaseAnnual);
}

function whyNone({ zeroSpendingDepletes }: SpendingAnswer): string {
  return zeroSpendingDepletes
    ? 'The money runs out even without everyday spending. Fixed costs such as housing, healthcare, debts and taxes may be more than income and savings can pay.'
    : 'Even the least that your plan asks for is too much. Lower what it needs, or what it leaves to heirs.';
}

function notesOnAmount(answer: SpendingAnswer): string[] {
  const { estateFloorTodayDollars: estate, plan } = answer;
  const mode = plan.expenses.spendingPolicy?.mode;
  const hasGuardrails = mode === 'withdrawalRateGuardrails' || mode === 'riskBasedGuardrails';
  return [
    ...(hasGuardrails
      ? ['Your guardrails start from this amount, and change it as markets do.']
      : []),
    ...(estate > 0 ? [`It also leaves the ${fmtMoney(estate)} that you want to leave.`] : []),
  ];
}
