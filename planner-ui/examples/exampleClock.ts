import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';

/**
 * The time at which all examples count as created. It is noon in UTC, so that the date is the same
 * in all of America.
 */
export const EXAMPLE_FIXED_NOW_ISO = `${EXAMPLE_FIXED_YEAR}-07-01T12:00:00.000Z`;

export function exampleFixedNow(): Date {
  return new Date(EXAMPLE_FIXED_NOW_ISO);
}
