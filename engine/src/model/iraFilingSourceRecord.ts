import * as z from 'zod';
import {
  accountIdSchema,
  nonBlankText,
  personIdSchema,
  planIdSchema,
  positiveUsdCentsSchema,
  usdCentsSchema,
  wholeNumber,
} from './fieldKinds.ts';
import { acquisitionSchema } from './taxEvidenceKinds.ts';

const nonblankIdSchema = nonBlankText('identifier must not be blank');

/** The tax years for which `ordinaryFederalFilingDeadline` returns a date. */
const filingTaxYearSchema = wholeNumber(2006, 9998);

const exactZeroSchema = z
  .literal(0)
  .refine((amount) => !Object.is(amount, -0), 'expected canonical literal zero');

const emptyTupleSchema = z.tuple([]);

/**
 * A date that the schema does not check. The rules of the whole record check whether it is a real
 * day, and whether it agrees with the other dates.
 */
const dateText = z.string();

export const planOwnedNonRothIraAnnualFilingSourceAuthoritySchema = z.strictObject({
  acquisition: acquisitionSchema,
  recordKind: z.enum([
    'filedForm8606',
    'taxProfessionalWorkpaper',
    'completeAccountRecordReconstruction',
  ]),
  sourceId: nonblankIdSchema,
  finalizedDate: dateText,
});

export const planOwnedNonRothIraFilingDeadlineAuthoritySchema = z.strictObject({
  authoritySourceId: nonblankIdSchema,
  designatedTaxYear: filingTaxYearSchema,
  deadlineStatus: z.literal('authoritativeFederalDeadlineEstablished'),
  deadlineKind: z.literal('ordinaryFederalFilingDeadlineExcludingDisasterRelief'),
  calendarAdjustmentStatus: z.literal('weekendAndDistrictOfColumbiaHolidayAdjustmentApplied'),
  disasterReliefContributionStatus: z.literal('noPostOrdinaryDeadlineContributionClaimed'),
  deadlineDate: dateText,
});

export const planOwnedNonRothIraPostYearContributionSourceSchema = z.strictObject({
  sourceRecordId: nonblankIdSchema,
  sourceEvidenceId: nonblankIdSchema,
  sourceAccountId: accountIdSchema,
  designatedTaxYear: filingTaxYearSchema,
  contributionDate: dateText,
  nondeductibleContributionAmount: positiveUsdCentsSchema,
});

/**
 * The basis of all traditional IRAs of one owner, as real tax records of one year prove it. Only a
 * complete year can be recorded, without open rollovers and without nondeductible contributions
 * made within the year.
 */
export const planOwnedNonRothIraAnnualFilingSourceRecordStructuralSchema = z.strictObject({
  predicate: z.literal('completePlanOwnedNonRothIraAnnualFilingSourceRecord'),
  planId: planIdSchema,
  ownerPersonId: personIdSchema,
  taxYear: filingTaxYearSchema,
  evidenceScope: z.literal('realWorldTaxRecordNotProjection'),
  sourceRecordId: nonblankIdSchema,
  sourceEvidenceId: nonblankIdSchema,
  authority: planOwnedNonRothIraAnnualFilingSourceAuthoritySchema,
  reviewedSourceAccountIds: z.array(accountIdSchema),
  openingBasis: z.strictObject({
    asOfDate: dateText,
    openingBasisAmount: usdCentsSchema,
    sourceEvidenceId: nonblankIdSchema,
  }),
  rolloverFacts: z.strictObject({
    inventoryStatus: z.literal('completeIncludingExplicitEmpty'),
    outstandingRolloverAmount: exactZeroSchema,
    rolloverRepaymentAdjustmentAmount: exactZeroSchema,
    sourceEvidenceId: nonblankIdSchema,
  }),
  nondeductibleContributionFacts: z.strictObject({
    inYearInventoryStatus: z.literal('completeExplicitEmpty'),
    inYearContributions: emptyTupleSchema,
    postYearWindowStatus: z.literal('completeThroughOrdinaryDeadline'),
    completedThroughDate: dateText,
    deadlineAuthority: planOwnedNonRothIraFilingDeadlineAuthoritySchema,
    /** Contributions for the tax year that were made after its end. */
    contributions: z.array(planOwnedNonRothIraPostYearContributionSourceSchema),
  }),
});

export type PlanOwnedNonRothIraAnnualFilingSourceRecord = z.output<
  typeof planOwnedNonRothIraAnnualFilingSourceRecordStructuralSchema
>;
