import type { PackFilingStatus } from '../params/lawPack.ts';

/** The household's federal filing status in one year. */
export type FilingStatus = 'single' | 'marriedFilingJointly' | 'qualifyingSurvivingSpouse';

/** The status whose figures a household reads: a surviving spouse keeps the joint ones (IRC § 2). */
export function taxParameterFilingStatus(filingStatus: FilingStatus): PackFilingStatus {
  return filingStatus === 'single' ? 'single' : 'marriedFilingJointly';
}
