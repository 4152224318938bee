/*
 * Turns the entered incomes into rows for one year. `otherIncomeStreams` picks the incomes that
 * are due, and `rowOf` multiplies by the price factor those that follow prices. The amount and the
 * tax treatment stand in a row twice, once at the top and once in `record`, and both places must
 * agree.
 */
import type { IncomeStream, OneTimeIncome, RecurringIncome } from '../model/incomes.ts';

export interface OtherIncomeYear {
  readonly incomes: readonly IncomeStream[];
  readonly year: number;
  readonly anyAlive: boolean;
  /** The factor by which prices have grown since the projection's first year. */
  readonly inflFactor: number;
}

export type OtherIncomeRow =
  | OtherIncomeRowOf<'recurring', RecurringIncome['taxTreatment']>
  | OtherIncomeRowOf<'oneTime', OneTimeIncome['taxTreatment']>;

/**
 * Generic so that each kind of row admits just the tax treatments of its own type of income.
 */
interface OtherIncomeRowOf<Kind, TaxTreatment> {
  readonly kind: Kind;
  readonly amount: number;
  readonly taxTreatment: TaxTreatment;
  readonly record: {
    readonly incomeStreamId: string;
    readonly amount: number;
    readonly taxTreatment: TaxTreatment;
  };
}

/**
 * The recurring and one-time incomes that are paid in a year. After the last death none is paid.
 */
export function otherIncomeStreams(input: OtherIncomeYear): OtherIncomeRow[] {
  if (!input.anyAlive) return [];
  return input.incomes.flatMap((income): OtherIncomeRow[] => {
    if (income.type === 'recurring' && isPaidIn(income, input.year)) {
      return [rowOf('recurring', income, income.annualAmount, income.taxTreatment, input)];
    }
    if (income.type === 'oneTime' && income.year === input.year) {
      return [rowOf('oneTime', income, income.amount, income.taxTreatment, input)];
    }
    // `flatMap` drops the empty array, so an income that is not due leaves no row.
    return [];
  });
}

/**
 * Both ends count, and null leaves an end open: from null to 2030, the income is paid in 2030 and
 * in every year before.
 */
function isPaidIn({ startYear, endYear }: RecurringIncome, year: number): boolean {
  return (startYear === null || startYear <= year) && (endYear === null || year <= endYear);
}

function rowOf<Kind, TaxTreatment>(
  kind: Kind,
  { id: incomeStreamId, inflationAdjusted }: RecurringIncome | OneTimeIncome,
  enteredAmount: number,
  taxTreatment: TaxTreatment,
  { inflFactor }: OtherIncomeYear,
): OtherIncomeRowOf<Kind, TaxTreatment> {
  const amount = inflationAdjusted ? enteredAmount * inflFactor : enteredAmount;
  return { kind, amount, taxTreatment, record: { incomeStreamId, amount, taxTreatment } };
}
