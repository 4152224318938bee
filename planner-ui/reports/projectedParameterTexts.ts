import type { Assumptions } from '#engine/model/assumptions.ts';
import {
  activeParameterComponents,
  parameterComponentForYear,
  projectedParameterComponents,
} from '#engine/params/componentLookups.ts';
import type { ParameterComponentKey } from '#engine/params/components.ts';
import {
  LATEST_STATE_PACK_YEAR,
  modeledStateCodes,
  stateParamsFor,
} from '#engine/params/state/stateParams.ts';
import { joinNatural } from '../explain/yearLists.ts';

/** Reaches the first projected year of all figures, and the first indexed year of all states. */
const SCAN_YEARS = 3;

type Growth = Pick<Assumptions, 'inflationPct' | 'healthcareExtraInflationPct'>;

/** Says which law figures of a plan are projected, from when on and how. Null: none of them. */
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

interface ProjectedParameter {
  readonly key: ParameterComponentKey;
  /** The first year without figures of its own. */
  readonly fromYear: number;
  readonly figures: string;
  /** The year whose figures stand in. */
  readonly projectedFrom: number;
}

function projectedParametersFrom(startYear: number): readonly ProjectedParameter[] {
  const found = new Map<ParameterComponentKey, ProjectedParameter>();
  for (let year = startYear; year <= startYear + SCAN_YEARS; year++) {
    for (const key of projectedParameterComponents(year)) {
      if (found.has(key)) continue;
      const { label } = activeParameterComponents()[key];
      const { baseYear } = parameterComponentForYear(key, year);
      found.set(key, { key, fromYear: year, figures: label, projectedFrom: baseYear });
    }
  }
  return [...found.values()];
}

function projectionSentence(projected: readonly ProjectedParameter[]): string {
  const groups: { fromYear: number; projectedFrom: number; figures: string[] }[] = [];
  const inOrder = projected.toSorted(
    (a, b) => a.fromYear - b.fromYear || a.projectedFrom - b.projectedFrom,
  );
  for (const { fromYear, projectedFrom, figures } of inOrder) {
    const last = groups.at(-1);
    if (last?.fromYear === fromYear && last.projectedFrom === projectedFrom) {
      last.figures.push(figures);
    } else {
      groups.push({ fromYear, projectedFrom, figures: [figures] });
    }
  }
  const clauses = groups.map(
    ({ fromYear, projectedFrom, figures }) =>
      `${fromYear}, ${joinNatural(figures)} are projected from their ${projectedFrom} figures`,
  );
  return `From ${clauses.join('; from ')}.`;
}

function growthSentence(
  projected: readonly ProjectedParameter[],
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

/** Whether some state's income tax of a year rests on the latest published figures, held as they are. */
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

/** What the figures of a projected year rest on, for a column of the ledger's file. */
export function parameterFiguresCsvValue(year: number): string {
  const years = new Set(
    projectedParameterComponents(year).map((key) => parameterComponentForYear(key, year).baseYear),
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

/** The states whose own law raises their standard deduction, each with its first such year. */
function statuteIndexedStateDeductions(
  firstYear: number,
  lastYear: number,
): readonly IndexedDeduction[] {
  return modeledStateCodes()
    .flatMap((code) => {
      for (let year = Math.max(firstYear, LATEST_STATE_PACK_YEAR + 1); year <= lastYear; year++) {
        const { name, standardDeductionStatutoryIndexing: rule } = stateParamsFor(code, year) ?? {};
        if (name && rule && year >= rule.firstIndexedYear) return [{ code, name, fromYear: year }];
      }
      return [];
    })
    .toSorted((a, b) => a.fromYear - b.fromYear);
}

/** Sums of percentages are a hair off. */
function pct(figure: number): string {
  return `${Number(figure.toFixed(2))}%`;
}
