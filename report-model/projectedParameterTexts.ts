import { joinNatural } from '#engine/foundation/yearLists.ts';
import type { Assumptions } from '#engine/model/assumptions.ts';
import { LATEST_STATE_PACK_YEAR } from '#engine/tax/stateTax/records/statePackYear.ts';
import { modeledStateCodes, stateParamsFor } from '#engine/tax/stateTax/records/stateParams.ts';
import {
  engineProjectedComponents,
  firstProjections,
  type ProjectedComponent,
} from './recordComponents.ts';

/**
 * How many years after a plan's start are searched for projected figures and indexed state
 * deductions: enough to find the first year of each.
 */
const SCAN_YEARS = 3;

type Growth = Pick<Assumptions, 'inflationPct' | 'healthcareExtraInflationPct'>;

/** Says which law figures of a plan are projected, from which year and how. Null if none are. */
export function projectedParametersSentence(startYear: number, growth: Growth): string | null {
  const projected = projectedParametersFrom(startYear);
  const sentences = [
    ...(projected.length > 0
      ? [projectionSentence(projected), growthSentence(projected, growth)]
      : []),
    ...(stateFiguresHeldAfter(startYear + SCAN_YEARS) ? [stateSentence(startYear, growth)] : []),
  ];
  return sentences.length > 0 ? sentences.join(' ') : null;
}

/** The law figures that are projected in a plan's first year or within `SCAN_YEARS` after it. */
export const projectedParametersFrom = (startYear: number): readonly ProjectedComponent[] =>
  firstProjections(startYear, startYear + SCAN_YEARS);

function projectionSentence(projected: readonly ProjectedComponent[]): string {
  const inOrder = projected.toSorted(
    (a, b) =>
      a.firstProjectedYear - b.firstProjectedYear || a.projectedFromYear - b.projectedFromYear,
  );
  const groups = Map.groupBy(
    inOrder,
    ({ firstProjectedYear, projectedFromYear }) => `${firstProjectedYear} ${projectedFromYear}`,
  );
  const clauses = [...groups].map(([years, group]) => {
    const [from, published] = years.split(' ');
    const figures = joinNatural(group.map(({ label }) => label));
    return `${from}, ${figures} are projected from their ${published} figures`;
  });
  return `From ${clauses.join('; from ')}.`;
}

function growthSentence(
  projected: readonly ProjectedComponent[],
  { inflationPct, healthcareExtraInflationPct }: Growth,
): string {
  const parts: string[] = [];
  if (projected.some(({ key }) => key !== 'cmsMedicare')) {
    parts.push(`they grow at this plan's ${pct(inflationPct)} inflation assumption`);
  }
  if (projected.some(({ key }) => key === 'cmsMedicare')) {
    const healthcare = pct(inflationPct + healthcareExtraInflationPct);
    parts.push(
      `${parts.length > 0 ? 'and ' : ''}Medicare premiums at its ${healthcare} healthcare inflation (its inflation plus its healthcare premium)`,
    );
  }
  return `Until Corvanta loads each agency's own figures, ${parts.join(', ')}; the agencies' figures will differ.`;
}

/**
 * Whether in that year the income tax of some states uses the latest published figures unchanged.
 */
function stateFiguresHeldAfter(year: number): boolean {
  return year > LATEST_STATE_PACK_YEAR;
}

function stateSentence(startYear: number, { inflationPct }: Growth): string {
  const indexed = statuteIndexedStateDeductions(startYear, startYear + SCAN_YEARS);
  const states = joinNatural(
    [...Map.groupBy(indexed, ({ fromYear }) => fromYear)].map(([fromYear, group]) => {
      const [only, ...others] = group.map(({ name }) => name);
      const whose =
        others.length === 0 ? `${only}'s` : `those of ${joinNatural([only ?? '', ...others])}`;
      return `${whose} from ${fromYear}`;
    }),
  );
  const [statute, grow] =
    indexed.length === 1 ? ['its statute indexes', 'grows'] : ['their own statutes index', 'grow'];
  const tail =
    indexed.length === 0
      ? ''
      : `, and ${states}, which ${statute} to inflation, ${grow} at this plan's ${pct(inflationPct)} inflation assumption`;
  return `State income tax uses each state's enacted schedules where Corvanta has loaded them, and otherwise the state's ${LATEST_STATE_PACK_YEAR} figures held without growth, except the standard deduction: one that follows the federal deduction moves with it${tail}.`;
}

/** Says where the law figures of a year come from, for a column of the ledger's CSV file. */
export function parameterFiguresCsvValue(year: number): string {
  const years = new Set(
    engineProjectedComponents(year).map(({ projectedFromYear }) => projectedFromYear),
  );
  const federal =
    years.size === 0 ? 'published' : `projected from ${[...years].sort().join(' and ')}`;
  if (!stateFiguresHeldAfter(year)) return federal;
  const indexed = statuteIndexedStateDeductions(year, year);
  const deductions =
    indexed.length === 0
      ? ''
      : `; ${indexed.map(({ code }) => code).join(' and ')} deduction${indexed.length > 1 ? 's' : ''} statute-indexed at plan inflation`;
  return `federal ${federal}; state enacted where loaded else ${LATEST_STATE_PACK_YEAR} held; federal-following state deductions move with federal${deductions}`;
}

interface IndexedDeduction {
  readonly code: string;
  readonly name: string;
  readonly fromYear: number;
}

/**
 * The states whose own law indexes the standard deduction in a year for which none is published
 * yet. `fromYear` is the first such year in the given period.
 */
function statuteIndexedStateDeductions(
  firstYear: number,
  lastYear: number,
): readonly IndexedDeduction[] {
  return modeledStateCodes()
    .flatMap((code) => {
      for (let year = Math.max(firstYear, LATEST_STATE_PACK_YEAR + 1); year <= lastYear; year++) {
        const record = stateParamsFor(code, year);
        const rule = record?.standardDeductionStatutoryIndexing;
        const isIndexed =
          rule && year >= rule.firstIndexedYear && year > record.standardDeductionYear;
        if (isIndexed) return [{ code, name: record.name, fromYear: year }];
      }
      return [];
    })
    .toSorted((a, b) => a.fromYear - b.fromYear);
}

/** Rounds to two decimals, because 2.1 + 0.2 is 2.3000000000000003. */
function pct(figure: number): string {
  return `${Number(figure.toFixed(2))}%`;
}
