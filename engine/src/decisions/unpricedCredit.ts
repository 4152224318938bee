import type { Plan } from '../model/planSchema.ts';
import {
  type AcaSupportCode,
  isBlockingAcaSupportCode,
} from '../projection/annualPass/healthcare/marketplaceSupportCodes.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import type { CandidateEvaluation } from './evaluateCandidate.ts';
import { ACA_GROSS_PREMIUM_DIAGNOSTIC_LEAD } from './spendingSolverDiagnostics.ts';

/**
 * The years whose premium tax credit could not be calculated, and how a credit there could change
 * the result.
 */
export interface UnpricedCredit {
  readonly acaGrossPremiumYears: readonly number[];
  readonly acaGrossPremiumReasons: readonly AcaSupportCode[];
  readonly acaGrossPremiumDirection: 'conservative' | 'uncertain' | null;
}

export function unpricedCreditOf(
  evaluation: CandidateEvaluation | undefined,
  { expenses }: Plan,
  hasAnswer: boolean,
): { readonly credit: UnpricedCredit; readonly disclosure: string | null } {
  const isReported = evaluation !== undefined && evaluation.recommendationState !== 'diagnostic';
  const unpriced = isReported ? unpricedAcaYears(evaluation.candidateResult) : [];
  const years = unpriced.map(({ year }) => year);
  const reasons = [...new Set(unpriced.flatMap((credit) => credit.reasons))];
  // A credit lowers costs, but guardrails may then allow more spending.
  const isFixed = (expenses.spendingPolicy?.mode ?? 'fixedTarget') === 'fixedTarget';
  const direction = years.length === 0 ? null : isFixed ? 'conservative' : 'uncertain';
  return {
    credit: {
      acaGrossPremiumYears: years,
      acaGrossPremiumReasons: reasons,
      acaGrossPremiumDirection: direction,
    },
    disclosure: direction && disclosure(years, reasons, hasAnswer ? direction : null),
  };
}

/** A year of a projection whose premium tax credit has no price, and why. */
export interface UnpricedAcaYear {
  readonly year: number;
  readonly reasons: readonly AcaSupportCode[];
}

export const unpricedAcaYears = ({ years }: Pick<ProjectionResult, 'years'>): UnpricedAcaYear[] =>
  years.flatMap(({ year, aca }) =>
    aca?.readiness === 'nonActionable'
      ? [{ year, reasons: aca.supportCodes.filter(isBlockingAcaSupportCode) }]
      : [],
  );

const ENDINGS = {
  conservative:
    ', so a household that receives a credit there would likely be able to spend somewhat more than this answer.',
  uncertain:
    ', and a credit there could move this answer up or down because the spending guardrails respond to healthcare costs.',
};

function disclosure(
  years: readonly number[],
  reasons: readonly string[],
  direction: keyof typeof ENDINGS | null,
): string {
  const list = reasons.join(', ');
  const isPlain = years.length === 1 || reasons.length === 1;
  const because = isPlain
    ? ` (${list})`
    : ` (in each of those years, at least one of these applies: ${list})`;
  const ending = direction ? ENDINGS[direction] : ', and a credit there would lower that cost.';
  return `${ACA_GROSS_PREMIUM_DIAGNOSTIC_LEAD}${years.join(', ')}${list === '' ? '' : because}; the ledger budgets the full Marketplace premium in those years${ending}`;
}
