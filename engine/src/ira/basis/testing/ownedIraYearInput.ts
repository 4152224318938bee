import { asAccountId, asPersonId, asUsdCents } from '../../../model/fieldKinds.ts';
import type { AnnualIraAllocationEntry } from '../basisLineAllocation.ts';
import type { AnnualIraBasisFacts, OwnedNonRothIraYearInput } from '../ownedIraYear.ts';

interface Amounts {
  /** Year-end balances by account id, in the order in which the members are given. */
  readonly balances: Readonly<Record<string, number>>;
  readonly facts?: { readonly [Fact in keyof AnnualIraBasisFacts]?: number };
  readonly line7?: readonly Partial<AnnualIraAllocationEntry>[];
  readonly line8?: readonly Partial<AnnualIraAllocationEntry>[];
}

/** Ann's IRAs in 2030, in cents. Each entry of `line7` and `line8` is an action of its own. */
export function ownedIraYearInput({
  balances,
  facts = {},
  line7 = [],
  line8 = [],
}: Amounts): OwnedNonRothIraYearInput {
  const ids = Object.keys(balances);
  const ownerPersonId = asPersonId('ann');
  const yearEnd = asUsdCents(Object.values(balances).reduce((sum, balance) => sum + balance, 0));
  const entry = (
    given: Partial<AnnualIraAllocationEntry>,
    scheduledSequence: number,
  ): AnnualIraAllocationEntry => ({
    actionId: `action-${scheduledSequence}`,
    allocationId: 'whole',
    sourceAccountId: ids[0] ?? '',
    scheduledDate: null,
    scheduledSequence,
    grossAmount: 0,
    ...given,
  });
  const line7Distributions = line7.map((given, index) => entry(given, index + 1));
  const line8Conversions = line8.map((given, index) => entry(given, line7.length + index + 1));
  const total = (entries: readonly AnnualIraAllocationEntry[]) =>
    entries.reduce((sum, { grossAmount }) => sum + grossAmount, 0);
  const amounts = {
    openingBasisAmount: 0,
    taxYearNondeductibleContributionAmount: 0,
    postYearNondeductibleContributionExcludedAmount: 0,
    yearEndApplicablePoolBalanceAmount: yearEnd,
    outstandingRolloverAmount: 0,
    rolloverRepaymentAdjustmentAmount: 0,
    form8606Line7DistributionAmount: total(line7Distributions),
    form8606Line8NetConversionAmount: total(line8Conversions),
    ...facts,
  };
  return {
    ownerPersonId,
    ownerWideNonRothIraPoolId: 'pool',
    annualBasisRecordEvidenceId: 'basis-record',
    taxYear: 2030,
    poolMembers: Object.entries(balances).map(([id, balance]) => ({
      sourceAccountId: asAccountId(id),
      ownerPersonId,
      accountType: 'traditional',
      accountKind: 'ira',
      inheritanceStatus: 'owned',
      subtype: 'traditional',
      yearEndApplicableBalanceAmount: asUsdCents(balance),
      iraClassificationEvidenceId: `${id}-classification`,
      accountOwnershipEvidenceId: `${id}-ownership`,
    })),
    completePoolEvidence: {
      predicate: 'completeOwnedNonRothIraPoolForOwnerAndTaxYear',
      ownerPersonId,
      ownerWideNonRothIraPoolId: 'pool',
      taxYear: 2030,
      accountIds: ids.map(asAccountId),
      yearEndApplicablePoolBalanceAmount: yearEnd,
      evidenceId: 'complete-pool',
    },
    annualFacts: amounts as AnnualIraBasisFacts,
    line7Distributions,
    line8Conversions,
  };
}
