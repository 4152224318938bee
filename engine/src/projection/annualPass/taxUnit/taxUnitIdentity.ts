import type { ConversionFundingTaxUnitEvidence } from '../../../actions/linkedWithdrawals/conversionTaxFunding.ts';
import type { DeclaredTaxInput } from '../../../actions/linkedWithdrawals/liabilityRun.ts';
import { compareCodeUnits } from '../../../foundation/codeUnitOrder.ts';
import { deriveActionStructuralId } from '../../../foundation/structuralIds.ts';
import { type Household, stateForYear } from '../../../model/household.ts';
import type { RetirementActionRequest } from '../../../model/retirementActions.ts';
import type { FilingStatus } from '../../../tax/filingStatus.ts';
import type { YearFacts } from '../yearFacts.ts';

/**
 * The people who file a federal return together, with the ids under which a year's evidence refers
 * to them.
 */
export interface AnnualActionTaxUnit {
  readonly taxUnitId: string;
  readonly taxUnitEvidenceId: string;
  readonly stateFilingStatusId: string;
  readonly federalFilingStatus: FilingStatus;
  /** In the order of their ids. */
  readonly members: readonly string[];
}

export interface TaxUnitYear
  extends Pick<YearFacts, 'year' | 'filingStatusForYear' | 'peopleStates' | 'stateResidency'> {
  readonly household: Household;
}

/** Null if the people who are alive do not fit the filing status. */
export function annualTaxUnitIdentityPhase({
  year,
  household,
  filingStatusForYear,
  peopleStates,
  stateResidency,
}: TaxUnitYear): AnnualActionTaxUnit | null {
  const members = peopleStates
    .filter(({ alive }) => alive)
    .map(({ personId }) => personId)
    .sort(compareCodeUnits);
  if (members.length !== (filingStatusForYear === 'marriedFilingJointly' ? 2 : 1)) return null;
  const unit = [year, filingStatusForYear, members];
  const residency = stateResidency.map(({ state, months }) => ({ state, months }));
  const evidence = [...unit, [stateForYear(household, year), residency]];
  return {
    taxUnitId: deriveActionStructuralId('projection-tax-unit', unit),
    taxUnitEvidenceId: deriveActionStructuralId('projection-tax-unit-evidence', evidence),
    stateFilingStatusId: deriveActionStructuralId('projection-state-filing-status', evidence),
    federalFilingStatus: filingStatusForYear,
    members,
  };
}

/** The tax unit as results publish it. The order of its properties is published too. */
export function conversionFundingTaxUnitEvidence(
  { members, ...unit }: AnnualActionTaxUnit,
  taxYear: number,
): ConversionFundingTaxUnitEvidence {
  return {
    taxUnitId: unit.taxUnitId,
    taxYear,
    federalFilingStatus: unit.federalFilingStatus,
    stateFilingStatusId: unit.stateFilingStatusId,
    taxUnitEvidenceId: unit.taxUnitEvidenceId,
    taxUnitMemberPersonIds: members,
  };
}

/** The tax inputs that describe a year's tax unit. No withdrawal and no conversion changes them. */
export function annualLiabilityNonGroupTaxInputs(unit: AnnualActionTaxUnit): DeclaredTaxInput[] {
  const declared = (inputId: string, term: string): DeclaredTaxInput => ({
    inputId,
    value: { representation: 'declaredTerm', term },
  });
  return [
    declared('taxUnitEvidenceId', unit.taxUnitEvidenceId),
    declared('federalFilingStatus', unit.federalFilingStatus),
    declared('stateFilingStatusId', unit.stateFilingStatusId),
    declared('taxUnitMemberPersonIds', JSON.stringify(unit.members)),
  ];
}

/**
 * The ids of the year's conversions whose tax a withdrawal pays, and of these withdrawals, each id
 * once.
 */
export function annualLinkedGroupOmissionIds(
  retirementActions: readonly RetirementActionRequest[],
  year: number,
): string[] {
  const ids = retirementActions.flatMap((action) =>
    action.kind === 'rothConversion' &&
    action.year === year &&
    action.taxFunding.kind === 'linkedWithdrawal'
      ? [action.actionId, action.taxFunding.withdrawalActionId]
      : [],
  );
  return [...new Set(ids)];
}
