/*
 * Defines what a request for a withdrawal, a Roth conversion or a charitable distribution may
 * hold, and derives the types from it. One function builds all the schemas and is called twice,
 * with a strict and with a lenient kind of object, so both sets share their members, order and
 * rules. The members are checked by the schemas themselves; rules that compare members, such as
 * amounts that must add up, are in the validators at the end. Each rule sees a single request, so
 * nothing here compares one request with another.
 */
import * as z from 'zod';
import {
  accountIdSchema,
  actionIdSchema,
  allocationIdSchema,
  nonBlankText,
  personIdSchema,
  positiveUsdCentsSchema,
  variants,
  wholeNumber,
  withRules,
} from './fieldKinds.ts';
import type { AddIssue } from './planIssue.ts';

/**
 * The legacy aggregates are not in this list, although `retirementActionRequestSchema` accepts
 * them too. Code that handles any parsed request must expect six kinds, not three.
 */
export const retirementActionKinds = ['ordinaryWithdrawal', 'rothConversion', 'qcd'] as const;
export const retirementActionKindSchema = z.enum(retirementActionKinds);
/**
 * Both bounds are included: 9999 passes and 10000 is refused.
 */
export const retirementActionYearSchema = wholeNumber(1, 9999);

/**
 * Must stay above the calls of `requestSchemas`. That function is hoisted, but it reads this
 * constant while the module loads, and a constant declared further down would throw a
 * ReferenceError.
 */
const text = nonBlankText('Value must not be blank');

/** Requests as the program builds them: an undeclared member is refused. */
export const {
  actionProvenanceSchema,
  sourceAllocationRequestSchema,
  withdrawalPurposeSchema,
  conversionTaxFundingSchema,
  qcdCharityDesignationSchema,
  ordinaryWithdrawalRequestSchema,
  rothConversionRequestSchema,
  qualifiedCharitableDistributionRequestSchema,
  retirementActionRequestSchema,
} = requestSchemas(z.strictObject);

/** Requests as plans store them: an undeclared member is dropped. */
export const { retirementActionRequestSchema: persistedRetirementActionRequestSchema } =
  requestSchemas(z.object);

/**
 * The types come from the strict schemas. They fit stored requests as well, because parsing those
 * drops what is not declared.
 */
export type SourceAllocationRequest = z.output<typeof sourceAllocationRequestSchema>;
export type WithdrawalPurpose = z.output<typeof withdrawalPurposeSchema>;
export type ConversionTaxFunding = z.output<typeof conversionTaxFundingSchema>;
export type QcdCharityDesignation = z.output<typeof qcdCharityDesignationSchema>;
export type OrdinaryWithdrawalRequest = z.output<typeof ordinaryWithdrawalRequestSchema>;
export type RothConversionRequest = z.output<typeof rothConversionRequestSchema>;
export type QualifiedCharitableDistributionRequest = z.output<
  typeof qualifiedCharitableDistributionRequestSchema
>;
export type RetirementActionRequest = z.output<typeof retirementActionRequestSchema>;

/** Some ids are hashes of parsed requests, so the order of members here must never change. */
function requestSchemas(record: typeof z.strictObject) {
  // `exactOptional` lets a member be absent but refuses one that is present with the value
  // undefined.
  const actionProvenanceSchema = record({
    source: z.enum(['manual', 'generator', 'optimizer', 'migration']),
    sourceId: z.exactOptional(text),
    scenarioId: z.exactOptional(text),
  });
  const sourceAllocationRequestSchema = record({
    allocationId: allocationIdSchema,
    sourceAccountId: accountIdSchema,
    requestedAmount: positiveUsdCentsSchema,
  });
  const withdrawalPurposeSchema = record({
    kind: z.enum(['spending', 'goal', 'taxPayment', 'other']),
    referenceId: z.exactOptional(text),
  });
  // `kind` decides which other members are allowed. External cash passes only with `attested:
  // true`; false is refused, not recorded. For a linked withdrawal only the id is checked here,
  // not whether such an action exists.
  const conversionTaxFundingSchema = variants('kind', [
    record({ kind: z.literal('linkedWithdrawal'), withdrawalActionId: actionIdSchema }),
    record({
      kind: z.literal('externalCash'),
      amount: positiveUsdCentsSchema,
      attested: z.literal(true),
    }),
    record({ kind: z.literal('noneExpected') }),
    record({ kind: z.literal('conversionPrincipalWithholding'), amount: positiveUsdCentsSchema }),
  ]);
  // Records what was stated about the charity without judging it: a `donorAdvisedFund` or an
  // attestation of false passes. Whoever acts on the request has to look at these members.
  const qcdCharityDesignationSchema = record({
    designationId: text,
    name: text,
    designationKind: z.enum([
      'eligiblePublicCharity',
      'donorAdvisedFund',
      'supportingOrganization',
      'splitInterestEntity',
      'unknown',
    ]),
    directFromCustodianAttested: z.boolean(),
    eligibleOrganizationAttested: z.boolean(),
    notDonorAdvisedFundOrSupportingOrganizationAttested: z.boolean(),
    notSplitInterestEntityAttested: z.boolean(),
    entireDistributionOtherwiseDeductibleAttested: z.boolean(),
  });

  // Spread first into each request, so these members lead its order. `executionDate` takes any
  // string, even an empty one, so a reader cannot rely on it being a date.
  const retirementActionRequestBaseShape = {
    actionId: actionIdSchema,
    // Each request replaces this schema with a literal. It stands here so that `kind` is always the
    // second member.
    kind: retirementActionKindSchema,
    year: retirementActionYearSchema,
    executionDate: z.exactOptional(z.string()),
    executionSequence: wholeNumber(1),
    requestedAmount: positiveUsdCentsSchema,
    provenance: actionProvenanceSchema,
  };
  // A key that is repeated after a spread keeps the place of its first use, so the literal `kind`
  // still comes second. At least one allocation is needed.
  const ordinaryWithdrawalRequestSchema = withRules(
    record({
      ...retirementActionRequestBaseShape,
      kind: z.literal('ordinaryWithdrawal'),
      personId: personIdSchema,
      allocations: z.array(sourceAllocationRequestSchema).min(1),
      purpose: withdrawalPurposeSchema,
    }),
    validateAllocations,
  );
  const rothConversionRequestSchema = withRules(
    record({
      ...retirementActionRequestBaseShape,
      kind: z.literal('rothConversion'),
      personId: personIdSchema,
      allocations: z.array(sourceAllocationRequestSchema).min(1),
      destinationRothAccountId: accountIdSchema,
      taxFunding: conversionTaxFundingSchema,
    }),
    validateConversionAllocations,
  );
  // Has a single `allocation` instead of a list, and names its person `donorPersonId`, so code
  // that reads all kinds cannot count on `allocations` or `personId`.
  const qualifiedCharitableDistributionRequestSchema = withRules(
    record({
      ...retirementActionRequestBaseShape,
      kind: z.literal('qcd'),
      donorPersonId: personIdSchema,
      allocation: sourceAllocationRequestSchema,
      charity: qcdCharityDesignationSchema,
    }),
    validateQcdAllocation,
  );

  // For actions from older plans, which gave a year's total without naming its accounts.
  const legacyAggregateActionRequestBaseShape = {
    actionId: actionIdSchema,
    year: retirementActionYearSchema,
    requestedAmount: positiveUsdCentsSchema,
    provenance: actionProvenanceSchema.extend({ source: z.literal('migration') }),
  };
  // The aggregates' base has no `kind`, so theirs follows `provenance` as the fifth member. Moving
  // it into that base would change the order that ids depend on.
  const retirementActionRequestSchema = variants('kind', [
    ordinaryWithdrawalRequestSchema,
    rothConversionRequestSchema,
    qualifiedCharitableDistributionRequestSchema,
    record({
      ...legacyAggregateActionRequestBaseShape,
      kind: z.literal('legacyAggregateWithdrawal'),
      legacyCategory: text,
    }),
    record({
      ...legacyAggregateActionRequestBaseShape,
      kind: z.literal('legacyAggregateRothConversion'),
    }),
    record({
      ...legacyAggregateActionRequestBaseShape,
      kind: z.literal('legacyAggregateQcd'),
      legacyField: z.literal('qcdAnnual'),
    }),
  ]);

  return {
    actionProvenanceSchema,
    sourceAllocationRequestSchema,
    withdrawalPurposeSchema,
    conversionTaxFundingSchema,
    qcdCharityDesignationSchema,
    ordinaryWithdrawalRequestSchema,
    rothConversionRequestSchema,
    qualifiedCharitableDistributionRequestSchema,
    retirementActionRequestSchema,
  };
}

interface Allocation {
  readonly allocationId: string;
  readonly sourceAccountId: string;
  readonly requestedAmount: number;
}

interface AllocatedRequest {
  readonly requestedAmount: number;
  readonly allocations: readonly Allocation[];
}

/**
 * Reports every problem it finds instead of stopping at the first, in the order of the list, with
 * the sum last.
 */
function validateAllocations(
  { requestedAmount, allocations }: AllocatedRequest,
  addIssue: AddIssue,
): void {
  const allocationIds = new Set<string>();
  const sourceAccountIds = new Set<string>();
  // Subtracted one by one, because a sum of cents could exceed `Number.MAX_SAFE_INTEGER`.
  let unallocated = requestedAmount;
  for (const [index, allocation] of allocations.entries()) {
    const { allocationId, sourceAccountId } = allocation;
    // Only repeats are reported: of three allocations with the id `a`, those at index 1 and 2.
    if (allocationIds.has(allocationId)) {
      const path = ['allocations', index, 'allocationId'];
      addIssue(path, `duplicate allocation id "${allocationId}"`);
    }
    if (sourceAccountIds.has(sourceAccountId)) {
      const path = ['allocations', index, 'sourceAccountId'];
      addIssue(path, `duplicate source account id "${sourceAccountId}"`);
    }
    // Added after both checks; added before them, each allocation would count as a repeat of
    // itself.
    allocationIds.add(allocationId);
    sourceAccountIds.add(sourceAccountId);
    unallocated -= allocation.requestedAmount;
  }
  // For 300 with allocations of 100 and 200 the remainder goes 300, 200, 0. With 100 and 100 it
  // stops at 100, and too much makes it negative; both are refused. The comparison can be exact
  // because the amounts are whole cents.
  if (unallocated !== 0) {
    const message = 'allocation cents must exactly sum to the action requested amount';
    addIssue(['allocations'], message);
  }
}

function validateConversionAllocations(
  conversion: AllocatedRequest & { readonly destinationRothAccountId: string },
  addIssue: AddIssue,
): void {
  // Runs first, so issues about the allocations come before the one about the destination.
  validateAllocations(conversion, addIssue);
  const { allocations, destinationRothAccountId } = conversion;
  // `some` gives one issue however many sources match, because the fault lies with the one
  // destination.
  if (allocations.some(({ sourceAccountId }) => sourceAccountId === destinationRothAccountId)) {
    addIssue(['destinationRothAccountId'], 'conversion destination aliases a source account');
  }
}

function validateQcdAllocation(
  qcd: { readonly requestedAmount: number; readonly allocation: Allocation },
  addIssue: AddIssue,
): void {
  // With one allocation there is nothing to add up. The issue points at the allocation's amount,
  // not at the request's.
  if (qcd.allocation.requestedAmount !== qcd.requestedAmount) {
    const message = 'QCD allocation cents must exactly equal the action requested amount';
    addIssue(['allocation', 'requestedAmount'], message);
  }
}
