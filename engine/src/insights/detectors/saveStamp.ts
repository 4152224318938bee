import { parseCivilIsoDate } from '../../params/civilDates.ts';
import type { DetectorContext } from '../card.ts';

/** When a plan was saved last. */
export type SaveMonth = NonNullable<DetectorContext['planSavedOn']>;

/**
 * The month of the last save: `planSavedOn` if it is set, otherwise the month in UTC. Null if the
 * plan's stamp cannot be read.
 */
export function savedOn({ plan, planSavedOn }: DetectorContext): SaveMonth | null {
  const stamped = parsePlanUpdatedAtIso(plan.updatedAtIso);
  return stamped && (planSavedOn ?? stamped);
}

const FULL_ISO_TIMESTAMP =
  /^\d{4}-\d{2}-\d{2}T(?:(?:[01]\d|2[0-3]):[0-5]\d:(?:[0-5]\d|60)(?:\.\d+)?|24:00:00(?:\.0+)?)(?:Z|[+-](?:[01]\d|2[0-3]):[0-5]\d)$/;

/** The UTC month of a full ISO 8601 timestamp. Null for other texts and for impossible times. */
export function parsePlanUpdatedAtIso(iso: string): SaveMonth | null {
  const isReal = FULL_ISO_TIMESTAMP.test(iso) && parseCivilIsoDate(iso.slice(0, 10)) !== null;
  if (!isReal) return null;
  if (iso.slice(17, 19) !== '60') return monthOf(Date.parse(iso));
  // `Date` cannot read a leap second, so the second after it counts.
  const next = Date.parse(`${iso.slice(0, 17)}59${iso.slice(19)}`) + 1_000;
  return isUtcLeapSecondCandidateMinute(next) ? monthOf(next) : null;
}

/**
 * Whether the second before `next` can be a leap second: these only occur at the end of a month in
 * UTC (ITU-R TF.460).
 */
function isUtcLeapSecondCandidateMinute(next: number): boolean {
  return new Date(next).toISOString().slice(8, 16) === '01T00:00';
}

function monthOf(instant: number): SaveMonth {
  const date = new Date(instant);
  return {
    year: date.getUTCFullYear(),
    month: String(date.getUTCMonth() + 1).padStart(2, '0'),
  };
}
