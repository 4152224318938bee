/*
 * Merges the pension questions of Massachusetts, Iowa and Vermont with two that are written here
 * into one list, and adds the hint shown with them. The list is the same whatever the household's
 * states. The question about previously taxed basis is exported on its own.
 */
import { iowaPensionQuestions } from '../states/iowa/worksheet.ts';
import {
  massachusettsPensionQuestions,
  massachusettsTaxedBasis,
} from '../states/massachusetts/worksheet.ts';
import { vermontPensionQuestions } from '../states/vermont/worksheet.ts';
import type { PensionQuestion } from './question.ts';

export const PENSION_QUESTIONS_HINT =
  "Facts that some states ask for before they leave a pension untaxed, among them Massachusetts on its basis and on public pensions, and Iowa on survivors. Not every state's rules are covered. Changes are saved at once, for the recorded source. Leave a field blank or Unknown when there is no proof.";

/**
 * Gives the question a name without the state, so that its users need not import from a state's
 * folder.
 */
export const PREVIOUSLY_TAXED_BASIS = massachusettsTaxedBasis;

/** The states' yes-or-no questions about a pension, in the order in which they are asked. */
export const PENSION_QUESTIONS: readonly PensionQuestion[] = [
  ...massachusettsPensionQuestions,
  ...iowaPensionQuestions,
  { fact: 'survivorSpouse', label: 'Survivor benefit to spouse' },
  { fact: 'deathOrDisabilitySurvivorUnder55', label: 'Death or disability survivor under 55' },
  ...vermontPensionQuestions,
];
