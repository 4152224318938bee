/*
 * Selects the standing questions that are worth asking a household. The map holds the candidates
 * of each state by its two-letter code, and `standingQuestions` keeps those whose `settles` names
 * a missing fact.
 */
import { illinoisStandingQuestions } from '../states/illinois/worksheet.ts';
import { iowaStandingQuestions } from '../states/iowa/worksheet.ts';
import { kansasStandingQuestions } from '../states/kansas/worksheet.ts';
import { massachusettsStandingQuestions } from '../states/massachusetts/worksheet.ts';
import { westVirginiaStandingQuestions } from '../states/westVirginia/worksheet.ts';
import { wisconsinStandingQuestions } from '../states/wisconsin/worksheet.ts';
import type { StandingQuestion } from './question.ts';
import { PENSION_SOURCE } from './recurringQuestions.ts';

export const STANDING_QUESTIONS: ReadonlyMap<string, readonly StandingQuestion[]> = new Map([
  ['IA', iowaStandingQuestions],
  ['IL', illinoisStandingQuestions],
  ['KS', kansasStandingQuestions],
  ['MA', massachusettsStandingQuestions],
  ['WI', wisconsinStandingQuestions],
  ['WV', westVirginiaStandingQuestions],
]);

/**
 * The questions that settle some of `missingFacts` for these states. A household answers each once
 * for all years.
 */
export function standingQuestions(
  states: readonly string[],
  missingFacts: ReadonlySet<string>,
): readonly StandingQuestion[] {
  // A state without an entry adds no questions.
  const asked = states.flatMap((state) => STANDING_QUESTIONS.get(state) ?? []);
  // The pension question is a candidate whatever the states, and comes last. For Wisconsin with
  // just `exemptionDependentCount` missing, `NO_DEPENDENTS` remains and `PENSION_SOURCE` drops
  // out, as it settles `sourceKind`.
  return [...asked, PENSION_SOURCE].filter(({ settles }) => missingFacts.has(settles));
}
