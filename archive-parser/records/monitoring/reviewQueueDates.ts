import { formatCivilDate } from '#engine/params/civilDates.ts';
import { isIsoCivilDate } from '../recordKinds.ts';

/**
 * Returns the day on which a household was screened, which becomes the review date of its findings.
 * If `iso` contains no valid date, today.
 */
export function civilDateFromIso(iso: unknown, now: Date): string {
  if (isIsoCivilDate(iso)) return iso;
  const text = typeof iso === 'string' ? iso : '';
  const instant = new Date(text);
  const day = Number.isNaN(instant.getTime()) ? null : localCivilDate(instant);
  if (isIsoCivilDate(day)) return day;
  const written = text[10] === 'T' ? text.slice(0, 10) : null;
  return isIsoCivilDate(written) ? written : localCivilDate(now);
}

/** The calendar day in the machine's time zone. */
export function localCivilDate(at: Date): string {
  return formatCivilDate({
    year: at.getFullYear(),
    month: at.getMonth() + 1,
    day: at.getDate(),
  });
}

/** Whether a finding is still snoozed. The snooze ends when the day `snoozedUntil` begins. */
export function isEffectivelySnoozed(snoozedUntil: string | null, at: Date): boolean {
  return snoozedUntil !== null && localCivilDate(at) < snoozedUntil;
}
