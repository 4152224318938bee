/*
 * Turns a year's withdrawals, conversions and gifts into one publication. Conversions whose tax
 * was to be paid by a linked withdrawal are settled first: their groups are matched to the
 * executed actions, and the year's tax and penalties enter as a candidate run beside the baseline
 * from the requests. The resulting execution goes into the publication and is also returned by
 * itself.
 */
import { exactAnnualLiabilityFromPlanDollars } from '../../../actions/linkedWithdrawals/annualLiability.ts';
import {
  executeConversionLinkedWithdrawalGroups,
  type GroupMovement,
  type LinkedGroupExecution,
} from '../../../actions/linkedWithdrawals/groupExecution.ts';
import {
  type LiabilityRun,
  mintAnnualLiabilityRunIdentity,
  omissionTaxInput,
} from '../../../actions/linkedWithdrawals/liabilityRun.ts';
import type { LinkedWithdrawalGroup } from '../../../actions/linkedWithdrawals/linkedGroups.ts';
import { NO_CENTS } from '../../../actions/publication/actionRecord.ts';
import {
  publishAnnualRetirementActions,
  type RetirementActionPublication,
} from '../../../actions/publication/annualPublication.ts';
import { deriveActionStructuralId } from '../../../foundation/structuralIds.ts';
import {
  type AnnualActionTaxUnit,
  annualLiabilityNonGroupTaxInputs,
  conversionFundingTaxUnitEvidence,
} from '../taxUnit/taxUnitIdentity.ts';
import type { NamedActionRequests, NamedActionResults } from './namedActions.ts';

export interface SettledYear {
  readonly planId: string;
  readonly year: number;
  readonly taxUnit: AnnualActionTaxUnit | null;
  readonly requests: NamedActionRequests;
  readonly results: NamedActionResults;
  readonly tax: number;
  readonly penalties: number;
}

export interface ActionSettlement {
  readonly publication: RetirementActionPublication | null;
  /** Null: no conversion's tax was to be paid by a withdrawal. */
  readonly linkedGroups: LinkedGroupExecution | null;
}

/** Publishes the outcomes of a year's planned actions, once its taxes are known. */
export function annualRetirementActionSettlementPublication(year: SettledYear): ActionSettlement {
  const { results } = year;
  const linkedGroups = results.effectiveGroups.length > 0 ? settleGroups(year) : null;
  // Gifts are published only together with their prerequisites, whose schedule issues are merged
  // into the gift result. If either is missing, null goes in their place.
  const { gifts, prerequisites } = results;
  const publication = publishAnnualRetirementActions({
    taxYear: year.year,
    withdrawals: results.withdrawals,
    conversions: results.conversions,
    gifts:
      gifts && prerequisites ? { ...gifts, scheduleIssues: prerequisites.scheduleIssues } : null,
    linkedGroups,
  });
  return { publication, linkedGroups };
}

function settleGroups(year: SettledYear): LinkedGroupExecution {
  const { taxUnit, requests, results } = year;
  // Keeps the order of `effectiveGroups`, because `candidateRun` finds a group's movement by its
  // position.
  const movements = results.effectiveGroups.map((group) => movementOf(group, results));
  // Without a tax unit both `taxUnit` and `candidate` are null, while the movements are still
  // passed on.
  return executeConversionLinkedWithdrawalGroups({
    taxYear: year.year,
    requests: requests.actions,
    groups: results.effectiveGroups,
    taxUnit: taxUnit && conversionFundingTaxUnitEvidence(taxUnit, year.year),
    baseline: requests.baseline,
    requiredFundingAmounts: requests.requiredFundingAmounts,
    candidate: taxUnit && candidateRun(year, taxUnit, movements),
    movements,
  });
}

function movementOf(
  { conversionActionId, withdrawalActionId }: LinkedWithdrawalGroup,
  { conversions, withdrawals }: NamedActionResults,
): GroupMovement {
  const conversion = conversions?.evidence.find((row) => row.actionId === conversionActionId);
  const withdrawal = withdrawals?.evidence.find((row) => row.actionId === withdrawalActionId);
  // An action that left no evidence, or whose whole step has no result, counts as `NO_CENTS` both
  // requested and executed.
  const legOf = (row: typeof conversion | typeof withdrawal) => ({
    authoredAmount: row?.requestedAmount ?? NO_CENTS,
    executedAmount: row?.executedAmount ?? NO_CENTS,
  });
  // A null weight means that no taxable amount is known, which differs from a conversion of which
  // 0 was taxable.
  return {
    conversion: legOf(conversion),
    withdrawal: legOf(withdrawal),
    allocationWeight: conversion?.taxableConvertedAmount ?? null,
  };
}

/**
 * The year's taxes and penalties, with an `identity` that depends on how much the linked
 * withdrawals paid.
 */
function candidateRun(
  { planId, year: taxYear, results, tax, penalties }: SettledYear,
  taxUnit: AnnualActionTaxUnit,
  movements: readonly GroupMovement[],
): LiabilityRun {
  const { taxUnitId } = taxUnit;
  // If the withdrawals of two groups paid 300,000 and 0 cents, the vector holds both rows in that
  // order. A run in which the second pays 50,000 has another vector, from which its evidence id is
  // derived.
  const fundingVector = results.effectiveGroups.map((group, place) => [
    group.conversionActionId,
    group.withdrawalActionId,
    movements[place]?.withdrawal.executedAmount ?? 0,
  ]);
  const identity = mintAnnualLiabilityRunIdentity({
    planId,
    taxUnitId,
    taxYear,
    liabilityRun: {
      liabilityRunKind: 'candidateT1',
      candidateFundingVectorEvidenceId: deriveActionStructuralId(
        'retirement-action-conversion-tax-funding-vector',
        [taxUnitId, taxYear, fundingVector],
      ),
    },
    orderedTaxInputs: [...annualLiabilityNonGroupTaxInputs(taxUnit), omissionTaxInput([])],
  });
  // Tax and penalties do not enter the identity, which is made from the inputs of the run and not
  // from its result.
  return { liability: exactAnnualLiabilityFromPlanDollars(tax, penalties), identity };
}
