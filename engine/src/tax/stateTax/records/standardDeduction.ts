import type { PerStatus } from '../../../params/lawPack.ts';
import type { DeductionIndexing, StateRecord } from './stateRecord.ts';

/**
 * Puts the year's federal deductions into the record of a state that follows them. `inflationScale`
 * is the factor of income tax inflation since the year of the federal amounts.
 */
export function conformStateStandardDeduction(
  record: StateRecord,
  federalAge65Addition: PerStatus<number>,
  inflationScale: number | undefined,
  federalBasicAmounts: PerStatus<number> = record.standardDeduction,
): StateRecord {
  const basicConforms = record.standardDeductionConformity === 'federal';
  const additionConforms = record.standardDeductionAge65AdditionConformity === 'federal';
  if (!basicConforms && !additionConforms) return record;
  const scale = usableScale(inflationScale);
  return withFederalDeduction(
    record,
    federalAge65Addition,
    basicConforms ? federalBasicAmounts : null,
    scale,
  );
}

const withFederalDeduction = rememberingLast(
  (record, age65Addition: PerStatus<number>, basic: PerStatus<number> | null, scale: number) => {
    const scaled = (amount: number) => amount * scale;
    return {
      ...record,
      standardDeduction: basic === null ? record.standardDeduction : forEachStatus(basic, scaled),
      standardDeductionAge65Addition: forEachStatus(age65Addition, scaled),
    };
  },
);

export interface IndexingYear {
  readonly year: number;
  readonly packYear: number;
  /** Inflation from `packYear` to `year`, as a factor. */
  readonly inflationScale: number | undefined;
}

/** Indexes the deduction as the state's own statute does, from the last published one on. */
export function statutorilyIndexedStandardDeduction(
  record: StateRecord,
  { year, packYear, inflationScale }: IndexingYear,
): StateRecord {
  const rule = record.standardDeductionStatutoryIndexing;
  const heldSince = Math.max(packYear, record.standardDeductionYear);
  if (rule === undefined || year < rule.firstIndexedYear || year <= heldSince) return record;
  return withIndexedDeduction(record, rule, year, packYear, usableScale(inflationScale));
}

const withIndexedDeduction = rememberingLast(
  (record, rule: DeductionIndexing, year: number, packYear: number, scale: number) => {
    const { standardDeduction, standardDeductionYear: publishedIn } = record;
    const growthOver = (years: number) => scale ** (years / (year - packYear));
    const indexed = (published: number) => {
      if (rule.basis === 'cumulative') {
        return Math.max(published, rounded(published * growthOver(year - publishedIn), rule));
      }
      let amount = published;
      for (let step = rule.firstIndexedYear; step <= year; step += rule.intervalYears) {
        // Each step adds the inflation of one year, however many years lie between two steps.
        if (step > publishedIn) amount = Math.max(amount, rounded(amount * growthOver(1), rule));
      }
      return amount;
    };
    return { ...record, standardDeduction: forEachStatus(standardDeduction, indexed) };
  },
);

function rounded(amount: number, { roundToNearest, rounding }: DeductionIndexing): number {
  const multiples = amount / roundToNearest;
  // Without this allowance, a whole multiple that floating point left just short would be rounded
  // down.
  const whole = rounding === 'down' ? Math.floor(multiples + 1e-9) : Math.round(multiples);
  return whole * roundToNearest;
}

function usableScale(scale: number | undefined): number {
  return scale !== undefined && Number.isFinite(scale) && scale > 0 ? scale : 1;
}

function forEachStatus(
  { single, marriedFilingJointly }: PerStatus<number>,
  change: (amount: number) => number,
): PerStatus<number> {
  return Object.freeze({
    single: change(single),
    marriedFilingJointly: change(marriedFilingJointly),
  });
}

/**
 * Keeps each record's last variant: the search for a year's funding asks for it many times over.
 */
function rememberingLast<Figures extends readonly unknown[]>(
  vary: (record: StateRecord, ...figures: Figures) => StateRecord,
): (record: StateRecord, ...figures: Figures) => StateRecord {
  const lastVariants = new WeakMap<StateRecord, { figures: Figures; variant: StateRecord }>();
  return (record, ...figures) => {
    const last = lastVariants.get(record);
    if (last?.figures.every((figure, index) => Object.is(figure, figures[index]))) {
      return last.variant;
    }
    const variant = Object.freeze(vary(record, ...figures));
    lastVariants.set(record, { figures, variant });
    return variant;
  };
}
