import * as z from 'zod';
import { CIVIL_ISO_DATE, parseCivilIsoDate } from '../params/civilDates.ts';
import { wholeNumber } from './fieldKinds.ts';

export const signedAmount = z.number();
export const count = wholeNumber(0);
export const fraction = z.number().min(0).max(1);

/** Unlike a `civilDate`, it may lie in the year 0000. */
export const evidenceDate = z
  .string()
  .regex(CIVIL_ISO_DATE)
  .refine((text) => parseCivilIsoDate(inCivilYears(text)) !== null, 'Invalid civil date');

export const acquisitionSchema = z.enum(['manual', 'import']);

/**
 * Replaces the year 0000, which `parseCivilIsoDate` refuses, by 2000. Both have the same calendar.
 */
function inCivilYears(text: string): string {
  return text.replace(/^0000/, '2000');
}
