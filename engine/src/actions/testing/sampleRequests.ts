import {
  type OrdinaryWithdrawalRequest,
  ordinaryWithdrawalRequestSchema,
  type QualifiedCharitableDistributionRequest,
  qualifiedCharitableDistributionRequestSchema,
  type RothConversionRequest,
  rothConversionRequestSchema,
} from '../../model/retirementActions.ts';

/** Changes to a sample request. Members that are undefined here are removed from the request. */
type Changes = Readonly<Record<string, unknown>>;

const base = {
  year: 2026,
  executionDate: '2026-06-30',
  executionSequence: 1,
  requestedAmount: 500,
  provenance: { source: 'manual' },
};

export function part(allocationId: string, sourceAccountId: string, requestedAmount = 500) {
  return { allocationId, sourceAccountId, requestedAmount };
}

/** A planned withdrawal of 5 dollars from Ann's cash on the last day of June 2026. */
export function sampleWithdrawal(changes: Changes = {}): OrdinaryWithdrawalRequest {
  return ordinaryWithdrawalRequestSchema.parse(
    present({
      actionId: 'withdrawal',
      ...base,
      kind: 'ordinaryWithdrawal',
      personId: 'ann',
      allocations: [part('a', 'cash')],
      purpose: { kind: 'spending' },
      ...changes,
    }),
  );
}

/** A planned conversion of 5 dollars from Ann's IRA. */
export function sampleConversion(changes: Changes = {}): RothConversionRequest {
  return rothConversionRequestSchema.parse(
    present({
      actionId: 'conversion',
      ...base,
      kind: 'rothConversion',
      personId: 'ann',
      allocations: [part('a', 'ira')],
      destinationRothAccountId: 'roth',
      taxFunding: { kind: 'noneExpected' },
      ...changes,
    }),
  );
}

/** A planned gift of 5 dollars from Ann's IRA to a charity. */
export function sampleQcd(changes: Changes = {}): QualifiedCharitableDistributionRequest {
  return qualifiedCharitableDistributionRequestSchema.parse(
    present({
      actionId: 'gift',
      ...base,
      kind: 'qcd',
      donorPersonId: 'ann',
      allocation: part('a', 'ira'),
      charity: {
        designationId: 'shelter',
        name: 'Shelter',
        designationKind: 'eligiblePublicCharity',
        directFromCustodianAttested: true,
        eligibleOrganizationAttested: true,
        notDonorAdvisedFundOrSupportingOrganizationAttested: true,
        notSplitInterestEntityAttested: true,
        entireDistributionOtherwiseDeductibleAttested: true,
      },
      ...changes,
    }),
  );
}

/**
 * Evidence that IRAs are traditional ones, and that Ann deducted no IRA contribution in
 * `yearsOfGifts`.
 */
export function traditionalIraFacts(
  accountIds: readonly string[],
  yearsOfGifts: readonly number[] = [],
) {
  const { provenance } = base;
  return {
    iraClassifications: accountIds.map((sourceAccountId) => ({
      evidenceId: `classification-${sourceAccountId}`,
      sourceAccountId,
      subtype: 'traditional',
      provenance,
    })),
    sepSimpleActivities: [],
    deductibleIraContributions: yearsOfGifts.map((taxYear) => ({
      evidenceId: `contribution-${taxYear}`,
      donorPersonId: 'ann',
      taxYear,
      amountCents: 0,
      provenance,
    })),
  };
}

function present(record: Changes): Changes {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined));
}
