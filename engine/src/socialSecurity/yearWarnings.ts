/*
 * Collects the warning sentences for one year from the sites on people's own records and from two
 * flags that the caller sets. Sentences about disability come first, in the order of `own`,
 * followed by those for the flags.
 */
import { possessiveOf } from '../model/possessiveOf.ts';
import type { YearSites } from './yearSites.ts';

/** What a reader of the year's benefits should know, each sentence once. */
export function warningsOfYear(
  { own, survivor }: YearSites,
  withheldByTest: boolean,
  suspendedByWork: boolean,
): string[] {
  // Two streams of one person can give the same sentence. The set keeps one, in the order of first
  // insertion.
  const warnings = new Set<string>();
  for (const { claim, kind } of own) {
    const { person, stream, schedule } = claim;
    // A null schedule alone is not enough, because streams without a disability have one too.
    if (stream.disability === undefined || schedule !== null) continue;
    // A living person has a site only once the benefit is payable, so the warning does not appear
    // in earlier years.
    if (person.alive) warnings.add(ssdiNotPayableBeforeFraWarning(person.name));
    else if (kind === 'neverClaimed' && survivor !== null) {
      // This sentence speaks of the survivor benefit, so it needs a survivor site. A deceased
      // person who had claimed gets no warning.
      warnings.add(ssdiNotPayableBeforeFraNeverClaimedWarning(person.name));
    }
  }
  if (withheldByTest) warnings.add(EARNINGS_TEST_WITHHELD_WARNING);
  if (suspendedByWork) warnings.add(SGA_SUSPENDED_WARNING);
  return [...warnings];
}

export function ssdiNotPayableBeforeFraWarning(personName: string): string {
  return `The date ${possessiveOf(personName)} disability began leaves no Social Security disability month before full retirement age (the first payment would fall at or after it), so ${possessiveOf(personName)} benefit is priced as a retirement claim at the claim age.`;
}

export function ssdiNotPayableBeforeFraNeverClaimedWarning(personName: string): string {
  return `The date ${possessiveOf(personName)} disability began leaves no Social Security disability month before full retirement age (the first payment would fall at or after it), and ${personName} died before the claim age, so the survivor benefit is priced as if ${personName} never claimed.`;
}

export const EARNINGS_TEST_WITHHELD_WARNING =
  'The earnings test withheld benefits for working early claimants; the months withheld are credited back from full retirement age.';

export const SGA_SUSPENDED_WARNING =
  'Earnings above Substantial Gainful Activity (SGA) suspended Social Security disability (SSDI) for a working year.';
