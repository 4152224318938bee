/*
 * Describes what a household states about its IRAs for planned actions. The facts come in three
 * lists, and every fact carries the same evidence members, an id and where it came from. The
 * objects are strict, so an unknown member is refused instead of dropped.
 */
import * as z from 'zod';
import {
  calendarYear,
  civilDate,
  idSchema,
  nonBlankText,
  usdCentsSchema,
  variants,
  withRules,
} from './fieldKinds.ts';

const eligibilityEvidenceIdSchema = nonBlankText('evidenceId must not be blank');
/**
 * `sourceId` may be left out for either source, but if present it must contain more than blanks.
 */
const eligibilityEvidenceProvenanceSchema = z.strictObject({
  source: z.enum(['manual', 'import']),
  sourceId: z.exactOptional(nonBlankText('sourceId must not be blank')),
});
const eligibilityEvidenceBaseShape = {
  evidenceId: eligibilityEvidenceIdSchema,
  provenance: eligibilityEvidenceProvenanceSchema,
};

/**
 * The subtype selects the shape. Only `simple` has a participation start date, which may be
 * absent; on a `traditional` or `sep` row the same member is refused as unknown.
 */
const retirementActionIraClassificationSchema = variants('subtype', [
  z.strictObject({
    ...eligibilityEvidenceBaseShape,
    sourceAccountId: idSchema,
    subtype: z.enum(['traditional', 'sep']),
  }),
  z.strictObject({
    ...eligibilityEvidenceBaseShape,
    sourceAccountId: idSchema,
    subtype: z.literal('simple'),
    simpleParticipationStartDate: z.exactOptional(civilDate),
  }),
]);

/**
 * One fact covers one account in one tax year, and states whether the employer contributed for the
 * plan year that ends in it.
 */
const retirementActionSepSimpleActivitySchema = withRules(
  z.strictObject({
    ...eligibilityEvidenceBaseShape,
    sourceAccountId: idSchema,
    actionTaxYear: calendarYear,
    planYearEndDate: civilDate,
    employerContributionMadeForPlanYear: z.boolean(),
  }),
  ({ actionTaxYear, planYearEndDate }, addIssue) => {
    // The year is read from the text itself, so no time zone can shift it: `2025-12-31` gives 2025
    // and is refused for the tax year 2026.
    if (Number(planYearEndDate.slice(0, 4)) !== actionTaxYear) {
      addIssue(['planYearEndDate'], 'planYearEndDate must be in actionTaxYear');
    }
  },
);

/**
 * Tied to a person and not to an account, unlike the other two kinds. The amount is in cents and
 * may be 0.
 */
const retirementActionDeductibleIraContributionSchema = z.strictObject({
  ...eligibilityEvidenceBaseShape,
  donorPersonId: idSchema,
  taxYear: calendarYear,
  amountCents: usdCentsSchema,
});

/**
 * Facts about IRAs on which planned Roth conversions and charitable distributions depend, and that
 * the accounts themselves do not contain. The household asserts them. They are never inferred from
 * a projection.
 */
export const retirementActionEligibilityFactsSchema = z.strictObject({
  iraClassifications: z.array(retirementActionIraClassificationSchema),
  sepSimpleActivities: z.array(retirementActionSepSimpleActivitySchema),
  deductibleIraContributions: z.array(retirementActionDeductibleIraContributionSchema),
});

/**
 * The types are derived from the schemas, so a member added there appears here without a second
 * edit.
 */
export type IraClassification = z.output<typeof retirementActionIraClassificationSchema>;
export type SepSimpleActivity = z.output<typeof retirementActionSepSimpleActivitySchema>;
export type DeductibleIraContribution = z.output<
  typeof retirementActionDeductibleIraContributionSchema
>;
export type RetirementActionEligibilityFacts = z.output<
  typeof retirementActionEligibilityFactsSchema
>;
