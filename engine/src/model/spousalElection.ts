/*
 * Validates the recorded facts of a spousal election and derives the TypeScript types from the
 * same schemas. The exported facts schema nests the smaller ones for contribution events, for the
 * inputs of the catch-up computation and for its outcome. The objects are strict, so an unknown
 * key fails the parse instead of being dropped. `exactOptional` lets a key be missing but refuses
 * an explicit undefined. Parsed objects list their keys in the order of the schema, so moving a
 * member changes the JSON that is written from them.
 */
import * as z from 'zod';
import {
  assertedFactProvenanceSchema,
  calendarYear,
  civilDate,
  nonNegative,
  variants,
} from './fieldKinds.ts';

/**
 * An event carries its own provenance besides that of the facts as a whole. The two dates are not
 * compared with each other.
 */
const contributionEventSchema = z.strictObject({
  executionDate: civilDate,
  observedAsOfDate: civilDate,
  provenance: assertedFactProvenanceSchema,
});

/** What the catch-up computation of Treas. Reg. § 1.402(c)-2(j)(4) starts from. */
const section402c2j4InputsSchema = z.strictObject({
  transaction: z.enum([
    'actualOwnPlanRollover',
    'affirmativeTreatAsOwnElection',
    'beneficiaryDestinationRollover',
  ]),
  spouseBirthDate: civilDate,
  decedentBirthDate: civilDate,
  distributionYear: calendarYear,
  currentYearRmdReferenceBalance: z.union([nonNegative, z.literal('unknown')]),
  actualPriorYearDistributions: z.array(
    z.strictObject({ taxYear: calendarYear, amount: nonNegative }),
  ),
  actualPreElectionDistributionsCurrentYear: nonNegative,
  currentDistributionOrRemainingInterest: nonNegative,
  provenance: assertedFactProvenanceSchema,
});

/**
 * The status decides which other members must be there. `applicable` needs the year, both amounts,
 * the date and the provenance; `notApplicable` needs only the last two. `unknown` stands alone:
 * adding even a provenance to it fails the parse.
 */
const section402c2j4DeterminationSchema = variants('status', [
  z.strictObject({
    status: z.literal('notApplicable'),
    factsAsOfDate: civilDate,
    provenance: assertedFactProvenanceSchema,
  }),
  z.strictObject({
    status: z.literal('applicable'),
    distributionTaxYear: calendarYear,
    amountTreatedAsCurrentDistributionRmd: nonNegative,
    amountActuallyDistributed: nonNegative,
    factsAsOfDate: civilDate,
    provenance: assertedFactProvenanceSchema,
  }),
  z.strictObject({ status: z.literal('unknown') }),
]);

/**
 * What was observed of a surviving spouse's election to treat an inherited IRA as their own. An
 * absent member is not recorded; null or an empty list is a verified "none".
 */
export const spousalElectionFactsSchema = z.strictObject({
  directSpouseNamedOnIra: z.exactOptional(z.enum(['verifiedYes', 'verifiedNo', 'unknown'])),
  affirmativeElectionDate: z.exactOptional(civilDate.nullable()),
  nonRolloverContributionEvents: z.exactOptional(z.array(contributionEventSchema)),
  section402c2j4Inputs: z.exactOptional(section402c2j4InputsSchema),
  preElectionDistributionMethod: z.exactOptional(
    z.enum(['tenYearRule', 'lifeExpectancyRule', 'unknown']),
  ),
  affirmativeElectionYear: z.exactOptional(calendarYear.nullable()),
  nonRolloverContributionYears: z.exactOptional(z.array(calendarYear)),
  lateElectionCatchUp: z.exactOptional(
    z
      .strictObject({
        requiredAmount: nonNegative,
        distributedAmount: nonNegative,
        completedOn: z.exactOptional(civilDate),
      })
      .nullable(),
  ),
  section402c2j4: z.exactOptional(section402c2j4DeterminationSchema),
  provenance: assertedFactProvenanceSchema,
});

/**
 * Derived from the schema, so a member added there appears here without a second edit.
 */
export type Section402c2j4Inputs = z.output<typeof section402c2j4InputsSchema>;
export type SpousalElectionFacts = z.output<typeof spousalElectionFactsSchema>;
