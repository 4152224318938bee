import type { RetirementActionReadiness, YearConversion } from '../decisions/candidate.ts';
import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import { DECISION_NEUTRAL_TOLERANCE_DOLLARS } from '../projection/constants.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { keepsLivingStandard, type LivingStandard } from './livingStandard.ts';
import { nonActionableAcaEvidence } from './nonActionableAca.ts';
import type { ExactLedgerValidation, PostProcessedSchedule } from './types/schedule.ts';
import type { AcaActionabilityVeto, RetirementActionReadinessVeto } from './types/vetoes.ts';

/**
 * Withholds a winner that does not name the accounts that it converts. Null if the winner can be
 * carried out.
 */
export function readinessVetoFor(
  source: RetirementActionReadinessVeto['vetoedWinnerSource'],
  candidateId: string | null,
  candidateLabel: string | null,
  conversions: readonly YearConversion[],
  validation: ExactLedgerValidation,
  result: ProjectionResult,
  readiness?: RetirementActionReadiness,
): RetirementActionReadinessVeto | null {
  if (readiness?.state === 'identityComplete') return null;
  if (!conversions.some(({ amount }) => amount > 0)) return null;
  return {
    reason: 'identityIncomplete',
    vetoedWinnerSource: source,
    vetoedCandidateId: candidateId,
    vetoedCandidateLabel: candidateLabel,
    vetoedConversions: conversions.map((conversion) => ({ ...conversion })),
    vetoedValidation: validation,
    vetoedResult: result,
  };
}

/** A schedule that may have years whose premium tax credit cannot be calculated. */
export interface WeighedSchedule {
  readonly improves: boolean;
  readonly result: ProjectionResult;
}

/**
 * Returns the years whose premium tax credit cannot be calculated, if they are why no new schedule
 * is recommended: conversions change this credit, so nobody knows whether they gain. Null if there
 * is another reason.
 */
export function buildAcaActionabilityVeto(
  baselineResult: ProjectionResult,
  candidates: readonly (WeighedSchedule & { readonly id: string })[],
  milp: WeighedSchedule | null,
): AcaActionabilityVeto | null {
  const baseline = nonActionableAcaEvidence(baselineResult);
  const isAllVetoed = baseline.years.length > 0;
  const evidenceOf = ({ result }: WeighedSchedule) => nonActionableAcaEvidence(result);
  const isBlocked = (schedule: WeighedSchedule) =>
    schedule.improves && (isAllVetoed || evidenceOf(schedule).years.length > 0);

  const blocked = candidates.filter(isBlocked);
  const vetoedMilp = milp !== null && isBlocked(milp);
  const isSoundOneLeft = candidates.some((one) => one.improves && !isBlocked(one));
  const isAnyBlocked = blocked.length > 0 || vetoedMilp;
  if (!isAllVetoed && (isSoundOneLeft || !isAnyBlocked)) return null;

  const evidence = [...blocked, ...(vetoedMilp ? [milp] : [])].map(evidenceOf);
  const codes = [baseline, ...evidence].flatMap((found) => found.codes);
  const years = evidence.flatMap((found) => found.years);
  return {
    baselineNonActionableYears: baseline.years.toSorted((a, b) => a - b),
    candidateNonActionableYears: [...new Set(years)]
      .filter((year) => !baseline.years.includes(year))
      .sort((a, b) => a - b),
    supportCodes: [...new Set(codes)].sort(compareCodeUnits),
    vetoedCandidateIds: blocked.map(({ id }) => id),
    vetoedMilp,
  };
}

/** The solver's schedule, judged by the estate, because that is what the solver maximizes. */
export const weighedSolver = (
  postProcessed: PostProcessedSchedule | null,
  planned: LivingStandard,
): WeighedSchedule | null =>
  postProcessed && {
    improves:
      postProcessed.cleanedValidation.afterTaxEstateDelta > DECISION_NEUTRAL_TOLERANCE_DOLLARS &&
      keepsLivingStandard(postProcessed.cleanedResult, planned),
    result: postProcessed.cleanedResult,
  };
