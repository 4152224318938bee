/*
 * Validates one row of deferral history: first the shape and kind of each member, then two rules
 * that compare members with each other. Issues of those rules are placed on the member that has to
 * change.
 */
import * as z from 'zod';
import { isoYear } from '../params/civilDates.ts';
import {
  calendarYear,
  civilDate,
  idSchema,
  nonBlankText,
  nonNegative,
  withRules,
} from './fieldKinds.ts';

/** What one person had deferred to one employer plan in a year, as of a day of that year. */
export const employerElectiveDeferralHistoryRowSchema = withRules(
  z.strictObject({
    ownerPersonId: idSchema,
    employerPlanId: idSchema,
    contributionYear: calendarYear,
    totalElectiveDeferrals: nonNegative,
    designatedRothElectiveDeferrals: nonNegative,
    asOf: civilDate,
    provenance: z.object({
      source: nonBlankText('provenance.source must be non-blank after trimming'),
    }),
  }),
  (row, addIssue) => {
    // Equal amounts pass: all deferrals of a year may be designated Roth.
    if (row.designatedRothElectiveDeferrals > row.totalElectiveDeferrals) {
      addIssue(
        ['designatedRothElectiveDeferrals'],
        'designatedRothElectiveDeferrals cannot exceed totalElectiveDeferrals',
      );
    }
    const asOfYear = isoYear(row.asOf);
    // Without a finite year there is nothing to compare, and no issue is added here.
    if (Number.isFinite(asOfYear) && asOfYear !== row.contributionYear) {
      addIssue(['asOf'], 'asOf must fall in contributionYear');
    }
  },
);

export type EmployerElectiveDeferralHistoryRow = z.output<
  typeof employerElectiveDeferralHistoryRowSchema
>;
