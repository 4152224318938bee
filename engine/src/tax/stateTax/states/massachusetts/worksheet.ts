/*
 * Lists what the user is asked for a Massachusetts return. The answers supply facts on which the
 * relief in `steps.ts` depends, so the fact names here must match the fields of a distribution.
 */
import type {
  PensionQuestion,
  StandingQuestion,
  WorksheetQuestion,
} from '../../worksheet/question.ts';
import { SECTION_63F_COUNT } from '../../worksheet/recurringQuestions.ts';

export const massachusettsWorksheet: readonly WorksheetQuestion[] = [SECTION_63F_COUNT];

/**
 * Answers the `ma-basis-unknown` warning: until this basis is known, none of a private
 * distribution is recovered.
 */
export const massachusettsStandingQuestions: readonly StandingQuestion[] = [
  {
    kind: 'taxedBefore',
    settles: 'knownPreviouslyTaxedBasis',
    label: 'Paid in from income that Massachusetts had taxed',
    help: 'Massachusetts does not tax this money again. Most people have none: what an employer or a deductible contribution put in was not taxed before.',
  },
];

/**
 * Decides the case of a contributory pension from another state, which is taxed with a warning
 * while this is open.
 */
export const massachusettsPensionQuestions: readonly PensionQuestion[] = [
  { fact: 'reciprocitySatisfied', label: 'Massachusetts public-pension reciprocity satisfied' },
];

/** The editor's label and help text for contributions that Massachusetts has taxed already. */
export const massachusettsTaxedBasis = {
  label: 'Previously taxed basis (Massachusetts)',
  help: 'What was paid in out of income that Massachusetts had taxed already, as its records show. Blank stays unknown; enter 0 only when you know that there is none.',
};
