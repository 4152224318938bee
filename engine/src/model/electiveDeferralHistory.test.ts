/*
 * Changes one valid row of deferrals a little at a time and compares the issues that the schema
 * reports, by path and message.
 */
import { expect, it } from 'vitest';
import { employerElectiveDeferralHistoryRowSchema } from './electiveDeferralHistory.ts';

/**
 * Sits on two limits: the designated Roth part equals the total, and `asOf` is the last day of the
 * contribution year.
 */
const row = {
  ownerPersonId: 'ann',
  employerPlanId: 'works',
  contributionYear: 2024,
  totalElectiveDeferrals: 9000,
  designatedRothElectiveDeferrals: 9000,
  asOf: '2024-12-31',
  provenance: { source: 'Payslip' },
};

it.each<[change: object, refused: Record<string, string>]>([
  [{}, {}],
  [{ totalElectiveDeferrals: 0, designatedRothElectiveDeferrals: 0 }, {}],
  [
    { designatedRothElectiveDeferrals: 9000.01 },
    {
      designatedRothElectiveDeferrals:
        'designatedRothElectiveDeferrals cannot exceed totalElectiveDeferrals',
    },
  ],
  [{ asOf: '2023-12-31' }, { asOf: 'asOf must fall in contributionYear' }],
  [
    { provenance: { source: ' ' } },
    { 'provenance.source': 'provenance.source must be non-blank after trimming' },
  ],
])('a row of deferrals with %j: refused %j', (change, refused) => {
  // The spread is shallow, so a changed `provenance` replaces the whole object.
  const { error } = employerElectiveDeferralHistoryRowSchema.safeParse({ ...row, ...change });
  const found = (error?.issues ?? []).map(({ path, message }) => [path.join('.'), message]);
  // An accepted row must give an empty list.
  expect(found).toEqual(Object.entries(refused));
});
