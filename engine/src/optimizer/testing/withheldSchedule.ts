/*
 * Prepares what tests need around a winning conversion schedule that is held back: a decision
 * context from 2026 on, a generated candidate picked by its id, and the veto that records the
 * winner. The veto is built from a real evaluation, so its result, conversions and validation
 * agree with each other.
 */
import type { DecisionCandidate, YearConversion } from '../../decisions/candidate.ts';
import { executedConversions } from '../../decisions/conversionExecution.ts';
import {
  createDecisionContext,
  type DecisionContext,
  evaluateCandidate,
} from '../../decisions/evaluateCandidate.ts';
import type { Plan } from '../../model/planSchema.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import { evaluateExactLedgerSchedule } from '../ledgerValidation.ts';
import { simpleRothConversionGenerator } from '../rothCandidates.ts';
import type { RetirementActionReadinessVeto } from '../types/vetoes.ts';

export function contextOf(plan: Plan): DecisionContext {
  return createDecisionContext(plan, { startYear: 2026, taxCalculator: taxCalculatorFor(plan) });
}

export function fillOf(context: DecisionContext, id: string): DecisionCandidate {
  const fill = simpleRothConversionGenerator.generate(context).find((one) => one.id === id);
  // An unknown id fails here by name, not later as an undefined candidate.
  if (fill === undefined) throw new Error(`the household has no candidate "${id}"`);
  return fill;
}

/**
 * A winner that names no accounts yet. `conversions` replaces the candidate's schedule, as a search
 * does that improves it.
 */
export function withheldSchedule(
  context: DecisionContext,
  candidate: DecisionCandidate,
  conversions?: readonly YearConversion[],
): RetirementActionReadinessVeto {
  // The patch is dropped when `conversions` is given, so that the new schedule alone changes the
  // plan. An empty list counts as given.
  const { planPatch: _, ...searched } = candidate;
  const { candidateResult } = evaluateCandidate(
    context,
    conversions ? { ...searched, conversions } : candidate,
    { isAggregateCalculation: true },
  );
  // Read back from the projected result, not copied from the request, so it holds what the
  // projection carried out.
  const vetoedConversions = executedConversions(candidateResult);
  return {
    reason: 'identityIncomplete',
    vetoedWinnerSource: 'candidate',
    vetoedCandidateId: candidate.id,
    vetoedCandidateLabel: candidate.label,
    vetoedConversions,
    vetoedValidation: evaluateExactLedgerSchedule(
      context.plan,
      vetoedConversions,
      context.baselineResult,
      candidateResult,
    ),
    vetoedResult: candidateResult,
  };
}
