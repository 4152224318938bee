/*
 * Supplies the wording around an opened example: fixed strings for the choice and the indicator,
 * and functions where a year or a home name goes in. Years come from `EXAMPLE_FIXED_YEAR` or from
 * the caller, so this module does not read the clock.
 */
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { DEFAULT_HOME_LABEL } from '../shell/edition.tsx';

export const EXAMPLE_OPEN_EXISTING_DESC =
  'Keeps the edits you made last time, saved on this device.';
export const EXAMPLE_LOAD_FRESH_DESC =
  'Resets this example to its defaults, discarding edits kept on this device.';
export const EXAMPLE_SAVE_INDICATOR = 'Example: edits kept on this device until you reset';

export function exampleBannerYear(): string {
  const year = EXAMPLE_FIXED_YEAR;
  return `This example is set in ${year}. It starts in ${year} and uses ${year} dollars, ${year} ages and the tax figures published for ${year}, so its results match its description.`;
}

/**
 * Says what happens to the copy of an example that is saved after the examples' year. Null until
 * that year is over.
 */
export function exampleBannerLaterYear(currentYear: number): string | null {
  if (currentYear <= EXAMPLE_FIXED_YEAR) return null;
  return `Save to my plans to run it from ${currentYear}. Your copy's balances and dated events will then be read as of ${currentYear}, and its results will change.`;
}

/**
 * The default applies only when the label is left out; an empty string would go into the sentence
 * as it is.
 */
export function exampleBannerPersistence(homeLabel: string = DEFAULT_HOME_LABEL): string {
  return `Your edits are kept on this device, but this example stays out of ${homeLabel} until you Save to my plans.`;
}
