import { isCivilIsoDate } from '../params/civilDates.ts';
import { MAX_REASONABLE_DOLLARS } from './importLimits.ts';
import type { SourceLocator } from './importReview.ts';

/**
 * The values that a user copies from last year's return, and facts that a plan needs but a return
 * does not have.
 */
export interface TenFortyInputs extends Readonly<Record<TenFortyAmount, number>> {
  readonly filingStatus: 'single' | 'marriedFilingJointly';
  /** The state of residence. A return only has a mailing address. */
  readonly state: string;
  readonly primaryDob: string;
  /** Only for a joint return. */
  readonly spouseDob?: string;
}

/** The amounts from the return, in the order in which they are checked. */
const TEN_FORTY_AMOUNTS = [
  'wages',
  'taxExemptInterest',
  'taxableInterest',
  'qualifiedDividends',
  'ordinaryDividends',
  'iraDistributions',
  'pensionsAndAnnuities',
  'socialSecurityBenefits',
  'capitalGain',
  'agi',
] as const;
export type TenFortyAmount = (typeof TEN_FORTY_AMOUNTS)[number];

/** The state is empty, because people could overlook one that is filled in, and be taxed there. */
export const EMPTY_1040: TenFortyInputs = {
  filingStatus: 'single',
  state: '',
  primaryDob: '1970-01-01',
  wages: 0,
  taxExemptInterest: 0,
  taxableInterest: 0,
  qualifiedDividends: 0,
  ordinaryDividends: 0,
  iraDistributions: 0,
  pensionsAndAnnuities: 0,
  socialSecurityBenefits: 0,
  capitalGain: 0,
  agi: 0,
};

export const form1040Line = (line: string): SourceLocator => ({ kind: 'form1040', line });

/** The first reason why no plan can be made from the inputs. Null if there is none. */
export function firstFaultOf(inputs: TenFortyInputs): string | null {
  const { filingStatus, state, primaryDob, spouseDob = '' } = inputs;
  if (!isCivilIsoDate(primaryDob)) {
    return 'Enter your date of birth as a real calendar date (YYYY-MM-DD).';
  }
  if (filingStatus === 'marriedFilingJointly' && !isCivilIsoDate(spouseDob)) {
    return "Married filing jointly needs your spouse's date of birth too (YYYY-MM-DD).";
  }
  if (state.trim() === '') {
    return 'Select your state of residence. It drives the state-tax estimate.';
  }
  if (!/^[A-Za-z]{2}$/.test(state)) return 'Enter your state as its two-letter code.';
  for (const field of TEN_FORTY_AMOUNTS) {
    const amount = inputs[field];
    // Negates the comparison, so that `NaN` is refused, too.
    if (!(Math.abs(amount) <= MAX_REASONABLE_DOLLARS)) {
      return `The ${field} value is not a usable dollar amount.`;
    }
    if (amount < 0 && field !== 'capitalGain') {
      return `The ${field} value cannot be negative (only capital gain can be a loss).`;
    }
  }
  return null;
}
