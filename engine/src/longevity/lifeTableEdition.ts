import type { LifeTableEdition } from '../model/household.ts';
import { SSA_PERIOD_LIFE_TABLE } from './ssaPeriodLifeTable.ts';

/** The edition that new results are computed on and stored with. */
export const CURRENT_LIFE_TABLE_EDITION: Readonly<LifeTableEdition> = Object.freeze({
  periodYear: SSA_PERIOD_LIFE_TABLE.source.periodYear,
  trusteesReportYear: SSA_PERIOD_LIFE_TABLE.source.trusteesReportYear,
});

export interface KnownLifeTableEdition {
  readonly edition: Readonly<LifeTableEdition>;
  /** Where the table is published. */
  readonly url: string;
}

/** The editions that stored results can name. An edition that is replaced has to stay here. */
const KNOWN_EDITIONS: readonly KnownLifeTableEdition[] = [
  { edition: CURRENT_LIFE_TABLE_EDITION, url: SSA_PERIOD_LIFE_TABLE.source.url },
];

/**
 * The known life table with the two years of `edition`. Undefined if there is none, or if `edition`
 * is absent.
 */
export function knownLifeTableEdition(
  edition: Readonly<LifeTableEdition> | undefined,
): KnownLifeTableEdition | undefined {
  return KNOWN_EDITIONS.find((known) => isSameEdition(known.edition, edition));
}

/**
 * Whether results come from the current life table. False for those that were stored before they
 * named an edition.
 */
export function isCurrentLifeTableEdition(
  edition: Readonly<LifeTableEdition> | undefined,
): boolean {
  return isSameEdition(CURRENT_LIFE_TABLE_EDITION, edition);
}

function isSameEdition(
  known: Readonly<LifeTableEdition>,
  edition: Readonly<LifeTableEdition> | undefined,
): boolean {
  return (
    edition !== undefined &&
    known.periodYear === edition.periodYear &&
    known.trusteesReportYear === edition.trusteesReportYear
  );
}
