import { formatCivilDate } from '#engine/params/civilDates.ts';
import { isIsoCivilDate } from '../recordKinds.ts';

/** The day on which a household was screened, from which its findings wait for a review. */
export function civilDateFromIso(iso: unknown, now: Date): string {
  if (isIsoCivilDate(iso)) return iso;
  const text = typeof iso === 'string' ? iso : '';
  const instant = new Date(text);
  const day = Number.isNaN(instant.getTime()) ? null : localCivilDate(instant);
  if (isIsoCivilDate(day)) return day;
  const written = text[10] === 'T' ? text.slice(0, 10) : null;
  return isIsoCivilDate(written) ? written : localCivilDate(now);
}

/** The calendar's day where this machine stands. */
export function localCivilDate(at: Date): string {
  return formatCivilDate({
    year: at.getFullYear(),
    month: at.getMonth() + 1,
    day: at.getDate(),
  });
}

/** A snoozed finding comes back on the morning of its day. */
export function isEffectivelySnoozed(snoozedUntil: string | null, at: Date): boolean {
  return snoozedUntil !== null && localCivilDate(at) < snoozedUntil;
}
