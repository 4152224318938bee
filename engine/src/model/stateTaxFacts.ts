/*
 * Validates the evidence that a plan may hold for state taxes, from whole years of an account down
 * to single distributions and gifts. The plan schema gathers the row schemas into seven lists.
 * Three of them default to a new empty array at each parse, so readers can loop over them at once;
 * the other four stay absent if they were not given, which keeps "not recorded" apart from "none".
 * The objects defined here are strict, so a misspelt key fails the parse. Rows refer to people and
 * accounts by id, and nothing here checks that those exist.
 */
import * as z from 'zod';
import {
  assertedFactProvenanceSchema,
  calendarYear,
  idSchema,
  nonNegative,
  stateCode,
} from './fieldKinds.ts';
import { stateTaxYearHouseholdFactsSchema } from './householdYearFacts.ts';
import {
  pensionSourceKindSchema,
  pensionStateEligibilitySchema,
} from './pensionStateEligibility.ts';
import { evidenceDate, fraction, signedAmount } from './taxEvidenceKinds.ts';

/**
 * For figures that may not be known. A missing key means that the figure was not recorded, which
 * differs from a recorded 0, so readers must not treat the two alike unasked. An explicit
 * undefined is refused: code that builds a row has to leave the key out.
 */
const optionalAmount = z.exactOptional(nonNegative);

/**
 * A year of one health savings account as one state taxes it. Its basis counts for no other state.
 */
export const stateHsaYearEvidenceSchema = z.strictObject({
  taxYear: calendarYear,
  accountId: idSchema,
  ownerPersonId: idSchema,
  state: stateCode,
  employeePayrollContributions: optionalAmount,
  employeeDirectContributions: optionalAmount,
  afterTaxContributionsAlreadyInStateIncome: optionalAmount,
  grossDistributions: optionalAmount,
  nonqualifiedCashWithdrawals: optionalAmount,
  stateBasisConsumed: optionalAmount,
  stateBasisAfterYear: optionalAmount,
  activityCategoriesComplete: z.exactOptional(
    z.strictObject({
      contributions: z.boolean(),
      earnings: z.boolean(),
      dispositions: z.boolean(),
      distributions: z.boolean(),
      basis: z.boolean(),
    }),
  ),
  federalHsaDeduction: optionalAmount,
  employerContributionExcludedFederally: optionalAmount,
  employerContributionAlreadyInStateWages: optionalAmount,
  interest: optionalAmount,
  dividends: optionalAmount,
  /** Negative for a loss. */
  realizedGains: z.exactOptional(signedAmount),
  unrealizedAppreciation: optionalAmount,
  qualifiedCashWithdrawals: optionalAmount,
  nonqualifiedDistributionFederalAmount: optionalAmount,
  stateBasisBeforeYear: optionalAmount,
  documentedOtherStateTaxed401aBasis: optionalAmount,
  njAssetDispositions: z.exactOptional(
    z.array(z.strictObject({ proceeds: nonNegative, njLotBasis: nonNegative })),
  ),
  californiaAssetDispositions: z.exactOptional(
    z.array(z.strictObject({ proceeds: nonNegative, californiaLotBasis: nonNegative })),
  ),
  annualActivityComplete: z.exactOptional(z.boolean()),
  provenance: assertedFactProvenanceSchema,
});

/** A year of an owner's IRAs, whose contributions the state may have taxed already. */
export const stateIraBasisYearEvidenceSchema = z.strictObject({
  taxYear: calendarYear,
  ownerPersonId: idSchema,
  state: stateCode,
  /** Absent: the row is about all of the owner's IRAs together. */
  accountId: z.exactOptional(idSchema),
  unrecoveredStateBasis: optionalAmount,
  annualDistributionsComplete: z.exactOptional(z.boolean()),
  fullLiquidation: z.exactOptional(z.boolean()),
  yearEndAccountValue: optionalAmount,
  distributionsDuringYear: optionalAmount,
  postYearContributionsThroughFilingDeadline: optionalAmount,
  exemptObligationAdjustment: z.exactOptional(signedAmount),
  provenance: assertedFactProvenanceSchema,
});

/**
 * Each category of evidence is judged by itself, so a year can be `complete` for `hsa` and
 * `unknown` for `qcd`. Leaving a category out is allowed too. Only `complete` lets an empty list
 * of events mean that there were none.
 */
const completeness = z.exactOptional(z.enum(['complete', 'unknown']));

/** Whether the plan has all evidence of a year for a state's tax. */
const annualEvidenceCompletenessSchema = z.strictObject({
  taxYear: calendarYear,
  state: stateCode,
  hsa: completeness,
  qcd: completeness,
  iraBasis: completeness,
  provenance: assertedFactProvenanceSchema,
});

/**
 * Splits one event among states by shares from 0 to 1, not by percentages: 0.5 is half, and 50 is
 * refused. Each share is checked alone, so the list may be empty, name a state twice or add up to
 * something other than 1.
 */
const stateAllocation = z.exactOptional(z.array(z.strictObject({ state: stateCode, fraction })));

/**
 * One payment out of a retirement account. The owner it stems from and the person who receives it
 * are both required, as they can differ: a survivor's payment may have `ben` as its source and
 * `ann` as its recipient. `taxYear` is required while the date is optional, and the two are not
 * compared, so the year has to be read from `taxYear`. A payment without federally included income
 * must say 0.
 */
const retirementDistributionEvidenceSchema = z.strictObject({
  eventId: idSchema,
  taxYear: calendarYear,
  accountId: idSchema,
  sourceOwnerPersonId: idSchema,
  recipientPersonId: idSchema,
  distributionDate: z.exactOptional(evidenceDate),
  source: pensionSourceKindSchema,
  federallyIncludedAmount: nonNegative,
  eligibility: z.exactOptional(pensionStateEligibilitySchema),
  stateAllocation,
  provenance: assertedFactProvenanceSchema,
});

/** One gift that was made from an IRA, such as a qualified charitable distribution (QCD). */
const qcdEventEvidenceSchema = z.strictObject({
  eventId: idSchema,
  taxYear: calendarYear,
  accountId: idSchema,
  ownerPersonId: idSchema,
  transferDate: z.exactOptional(evidenceDate),
  transactionKind: z.enum(['directQcd', 'splitInterest', 'other', 'unknown']),
  grossIraDistribution: nonNegative,
  directCharityTransfer: nonNegative,
  federalExcludedAmount: nonNegative,
  federalTaxableAmount: nonNegative,
  federalBasisAllocated: nonNegative,
  residency: z.enum(['fullYearResident', 'fullYearNonresident', 'partYear', 'unknown']),
  directTransfer: z.boolean(),
  kansasCoveredCharitableCreditClaimed: z.exactOptional(z.boolean()),
  stateAllocation,
  provenance: assertedFactProvenanceSchema,
});

/**
 * Basis of one account at the start of a year and what was added to it, for one state. `kind` is
 * taken as given and not compared with the account that `accountId` names.
 */
const basisPoolEvidenceSchema = z.strictObject({
  taxYear: calendarYear,
  state: stateCode,
  accountId: idSchema,
  ownerPersonId: idSchema,
  kind: z.enum(['pension', 'eligiblePlan', 'otherState401a', 'hsa', 'njIra']),
  openingBasis: optionalAmount,
  additions: optionalAmount,
  provenance: assertedFactProvenanceSchema,
});

/** Facts that state returns need and that a projection does not have, or can only estimate. */
export const stateTaxPlanFactsSchema = z.strictObject({
  householdYearFacts: z.array(stateTaxYearHouseholdFactsSchema).default(() => []),
  hsaYearEvidence: z.array(stateHsaYearEvidenceSchema).default(() => []),
  iraBasisYearEvidence: z.array(stateIraBasisYearEvidenceSchema).default(() => []),
  annualEvidenceCompleteness: z.exactOptional(z.array(annualEvidenceCompletenessSchema)),
  retirementDistributionEvidence: z.exactOptional(z.array(retirementDistributionEvidenceSchema)),
  qcdEventEvidence: z.exactOptional(z.array(qcdEventEvidenceSchema)),
  basisPoolEvidence: z.exactOptional(z.array(basisPoolEvidenceSchema)),
});

export type StateHsaYearEvidence = z.output<typeof stateHsaYearEvidenceSchema>;
export type StateIraBasisYearEvidence = z.output<typeof stateIraBasisYearEvidenceSchema>;
export type AnnualEvidenceCompleteness = z.output<typeof annualEvidenceCompletenessSchema>;
export type RetirementDistributionEvidence = z.output<typeof retirementDistributionEvidenceSchema>;
export type QcdEventEvidence = z.output<typeof qcdEventEvidenceSchema>;
/**
 * The type after parsing: the three lists with defaults are always present in it, although the
 * input may omit them. The other four remain optional and need a check before use.
 */
export type StateTaxPlanFacts = z.output<typeof stateTaxPlanFactsSchema>;
