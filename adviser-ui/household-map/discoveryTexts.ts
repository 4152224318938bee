import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { HouseholdMapAnnotation } from '#archive-parser/records/householdMaps/householdMapAnnotationRules.ts';
import { isCivilIsoDate } from '#engine/params/civilDates.ts';

/** Says why a request about a record of the map failed. `noun` names the kind of record. */
export function householdMapErrorText(reason: RefusalReason, noun = 'note'): string {
  switch (reason) {
    case 'revision_conflict':
      return `Another change updated this ${noun}. The latest copy has been reloaded.`;
    case 'not_found':
      return `The ${noun} was not found.`;
    case 'corrupted':
      return `The ${noun} could not be authenticated.`;
    case 'invalid_input':
      return `The ${noun} input was refused.`;
    case 'invalid_state':
      return `This household is archived, so the ${noun} was left unchanged.`;
    case 'storage_error':
      return `The encrypted library is unavailable for this ${noun}.`;
    default:
      return `The ${noun} operation failed.`;
  }
}

export const ANNOTATION_STATUS_LABEL: Readonly<Record<HouseholdMapAnnotation['status'], string>> = {
  unknown: 'Not checked',
  confirmed: 'Confirmed',
  requested: 'Requested',
  updated: 'Updated',
};

/**
 * Source and date of a piece of information: "Statement, as of Jan 5, 2026". Null if neither was
 * noted.
 */
export function provenanceText(sourceLabel: string, asOfIso: string | null): string | null {
  const day = formatAsOf(asOfIso);
  return [sourceLabel, day && `as of ${day}`].filter(Boolean).join(', ') || null;
}

/**
 * Formats a date, or the UTC day of an instant: "Jan 5, 2026". Any other text stays as it is, but
 * an empty one becomes null.
 */
export function formatAsOf(iso: string | null): string | null {
  if (!iso) return null;
  const day = iso.slice(0, 10);
  if (!isCivilIsoDate(day)) return iso;
  return new Date(`${day}T00:00:00Z`).toLocaleDateString(undefined, AS_OF_FORMAT);
}

const AS_OF_FORMAT = { year: 'numeric', month: 'short', day: 'numeric', timeZone: 'UTC' } as const;
