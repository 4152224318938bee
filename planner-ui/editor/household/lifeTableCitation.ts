import { knownLifeTableEdition } from '#engine/longevity/lifeTableEdition.ts';
import { SSA_PERIOD_LIFE_TABLE } from '#engine/longevity/ssaPeriodLifeTable.ts';
import type { LifeTableEdition } from '#engine/model/plan.ts';

interface LifeTableCitation {
  readonly label: string;
  readonly url: string;
  readonly note: string;
}

/** Cites the life table that a stored result was worked out from. */
export function lifeTableCitation(edition: LifeTableEdition | undefined): LifeTableCitation {
  const known = knownLifeTableEdition(edition);
  if (!known) {
    return {
      label: 'SSA period life table (table edition not recognized)',
      url: SSA_PERIOD_LIFE_TABLE.source.url,
      note: 'The saved result names a table edition the planner does not recognize; the link is SSA’s current table.',
    };
  }
  const { periodYear } = known.edition;
  return {
    label: lifeTableName(known.edition),
    url: known.url,
    note: `The “Life expectancy” column is the average remaining years for the Social Security area population, by sex, using ${periodYear} mortality rates.`,
  };
}

export function lifeTableName({ periodYear, trusteesReportYear }: LifeTableEdition): string {
  return `SSA period life table, ${periodYear} (${trusteesReportYear} Trustees Report)`;
}
