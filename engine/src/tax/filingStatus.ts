import type { PackFilingStatus } from '../params/lawPack.ts';

/** The household's federal filing status in one year. */
export type FilingStatus = 'single' | 'marriedFilingJointly' | 'qualifyingSurvivingSpouse';

/**
 * The status for most figures of the law: a surviving spouse keeps the joint ones (IRC § 2).
 * `jointReturnFilingStatus` is for the exceptions.
 */
export function taxParameterFilingStatus(filingStatus: FilingStatus): PackFilingStatus {
  return filingStatus === 'single' ? 'single' : 'marriedFilingJointly';
}

/**
 * The status for thresholds that only a joint return raises: a surviving spouse has those of a
 * single person (IRC §§ 86(c) and 151(d)(5)(C), 42 USC 1395r(i)).
 */
export function jointReturnFilingStatus(filingStatus: FilingStatus): PackFilingStatus {
  return filingStatus === 'marriedFilingJointly' ? 'marriedFilingJointly' : 'single';
}
