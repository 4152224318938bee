/*
 * Assembles the yearly worksheet of a state from the questions asked everywhere and the state's
 * own. `WORKSHEETS` is the one registry behind both the list of states and the questions, so a
 * state added there appears in both.
 */
import { connecticutWorksheet } from '../states/connecticut/worksheet.ts';
import { iowaWorksheet } from '../states/iowa/worksheet.ts';
import { massachusettsWorksheet } from '../states/massachusetts/worksheet.ts';
import { oregonWorksheet } from '../states/oregon/worksheet.ts';
import { vermontWorksheet } from '../states/vermont/worksheet.ts';
import { westVirginiaWorksheet } from '../states/westVirginia/worksheet.ts';
import { wisconsinWorksheet } from '../states/wisconsin/worksheet.ts';
import type { WorksheetQuestion } from './question.ts';
import { ASKED_EVERYWHERE } from './recurringQuestions.ts';

/** The questions besides `ASKED_EVERYWHERE`, by state. `worksheetQuestions` keeps their order. */
const WORKSHEETS: ReadonlyMap<string, readonly WorksheetQuestion[]> = new Map([
  ['MA', massachusettsWorksheet],
  ['WV', westVirginiaWorksheet],
  ['WI', wisconsinWorksheet],
  ['CT', connecticutWorksheet],
  ['OR', oregonWorksheet],
  ['VT', vermontWorksheet],
  ['IA', iowaWorksheet],
]);

/**
 * Sorts a copy of the keys, so the map keeps its own order, which decides the order of questions
 * for all states.
 */
export const STATE_TAX_WORKSHEET_STATES: readonly string[] = [...WORKSHEETS.keys()].sort();

/**
 * The questions of a state's worksheet, without repetitions. An empty code stands for all states.
 */
export function worksheetQuestions(state: string): readonly WorksheetQuestion[] {
  // A code without a worksheet gets just the questions asked everywhere.
  const own = state === '' ? [...WORKSHEETS.values()].flat() : (WORKSHEETS.get(state) ?? []);
  // A set keeps the first occurrence, so a question that several states share stays at its
  // earliest place.
  return [...new Set([...ASKED_EVERYWHERE, ...own])];
}
