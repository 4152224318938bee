import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';

/**
 * The moment at which every example was made. In the middle of the year and of the day, it has the
 * same date in all of America.
 */
export const EXAMPLE_FIXED_NOW_ISO = `${EXAMPLE_FIXED_YEAR}-07-01T12:00:00.000Z`;

export function exampleFixedNow(): Date {
  return new Date(EXAMPLE_FIXED_NOW_ISO);
}
