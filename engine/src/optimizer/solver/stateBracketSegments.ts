import type { PackFilingStatus } from '../../params/lawPack.ts';
import { statutorilyIndexedStandardDeduction } from '../../tax/stateTax/records/standardDeduction.ts';
import { LATEST_STATE_PACK_YEAR } from '../../tax/stateTax/records/statePackYear.ts';
import { stateParamsFor } from '../../tax/stateTax/records/stateParams.ts';
import type { BracketSegment } from '../types/input.ts';
import { segmentsOf } from './yearLaw.ts';

/**
 * A state's brackets, applied to federal taxable income. Undefined if the state taxes no income.
 */
export function stateBracketSegmentsFor(
  code: string,
  year: number,
  filingStatus: PackFilingStatus,
  { federalDeduction, inflation }: { federalDeduction: number; inflation: number },
): BracketSegment[] | undefined {
  const params = stateParamsFor(code, year);
  const brackets = params?.hasIncomeTax ? params.brackets[filingStatus] : [];
  if (params === undefined || brackets.length === 0) return undefined;
  const segments = segmentsOf(brackets);
  if (params.standardDeductionConformity === 'federal') return segments;
  const { standardDeduction } = statutorilyIndexedStandardDeduction(params, {
    year,
    packYear: LATEST_STATE_PACK_YEAR,
    inflationScale: (1 + inflation) ** Math.max(0, year - LATEST_STATE_PACK_YEAR),
  });
  // The federal deduction is not part of federal taxable income any more. So only what the state
  // grants beyond it is left to deduct.
  const zeroBand = standardDeduction[filingStatus] - federalDeduction;
  return zeroBand > 0 ? [{ width: zeroBand, rate: 0 }, ...segments] : segments;
}
