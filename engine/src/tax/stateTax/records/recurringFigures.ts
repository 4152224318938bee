import type { StateFigures } from './stateFigures.ts';
import type {
  DeductionIndexing,
  IncomePercentageMethod,
  ResidentPeriodMethod,
  StateQcdPolicy,
} from './stateRecord.ts';

/**
 * The record of a state without income tax, except for its code and name. If the state introduces
 * the tax, its record has to set each of these fields, and `partYear` if the part-year return is
 * known.
 */
export const NO_INCOME_TAX = {
  hasIncomeTax: false,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: false,
  standardDeduction: { single: 0, marriedFilingJointly: 0 },
  brackets: { single: [], marriedFilingJointly: [] },
  retirement: { kind: 'none' },
} as const satisfies Omit<StateFigures, 'code' | 'name'>;

/** Indexes the last published deduction anew each year. Each state adds how it rounds. */
export const INDEXED_YEARLY = {
  firstIndexedYear: 2027,
  intervalYears: 1,
  basis: 'cumulative',
} as const satisfies Omit<DeductionIndexing, 'roundToNearest'>;

/** The most common kind of part-year return. */
export const INCOME_PERCENTAGE = {
  method: 'incomePercentage',
  ratioBasis: 'federalAgi',
  exclusionCap: 'viaTaxRatio',
} as const satisfies IncomePercentageMethod;

/** Another common kind of part-year return. It leaves open how a capped exclusion is shared out. */
export const RESIDENT_PERIOD = {
  method: 'residentPeriod',
  ratioBasis: 'federalAgi',
  standardDeduction: 'incomeRatio',
  exemptions: 'incomeRatio',
} as const satisfies ResidentPeriodMethod;

/** The policy of a state that treats a charitable gift from an IRA as the federal return does. */
export function qcdConforms(citation: string): StateQcdPolicy {
  return { kind: 'conforms', citation, effectiveTaxYears: { from: 2026 } };
}

/**
 * The federal deduction, for states that use it. The amounts are those of 2026, and are replaced by
 * the year's own.
 */
export const FEDERAL_DEDUCTION = {
  standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
  standardDeductionAge65Addition: { single: 2_050, marriedFilingJointly: 1_650 },
  standardDeductionConformity: 'federal',
} as const satisfies Partial<StateFigures>;
