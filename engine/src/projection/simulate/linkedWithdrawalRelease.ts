import {
  type LinkedGroupRelease,
  REFUSE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS,
  STAGE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS,
} from '../../actions/actionPreflight.ts';
import { exactAnnualLiabilityFromPlanDollars } from '../../actions/linkedWithdrawals/annualLiability.ts';
import { authorizeConversionLinkedWithdrawalGroups } from '../../actions/linkedWithdrawals/groupAuthorization.ts';
import {
  type LiabilityRun,
  mintAnnualLiabilityRunIdentity,
  omissionTaxInput,
} from '../../actions/linkedWithdrawals/liabilityRun.ts';
import { probeAnnualPassUnderTransaction } from '../annualPass/annualPassTransaction.ts';
import type { PassState } from '../annualPass/passState.ts';
import {
  type AnnualActionTaxUnit,
  annualLiabilityNonGroupTaxInputs,
  annualLinkedGroupOmissionIds,
} from '../annualPass/taxUnit/taxUnitIdentity.ts';
import type { YearOfRun } from '../annualPass/yearFacts.ts';
import type { AnnualPass } from './secondHalf.ts';

/** What a run of a year is told of the actions that belong together. */
export interface LinkedGroupPass {
  readonly omittedActionIds: ReadonlySet<string>;
  readonly baseline: LiabilityRun | null;
  readonly release: LinkedGroupRelease;
}

export const NO_LINKED_GROUPS: LinkedGroupPass = {
  omittedActionIds: new Set(),
  baseline: null,
  release: REFUSE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS,
};

type RunPass = (pass: LinkedGroupPass) => AnnualPass;

/**
 * Lets withdrawals pay the tax of a year's conversions where they pay it to the cent. The year is run
 * without them, which tells what it costs anyway, and then once on trial.
 */
export function annualConversionLinkedWithdrawalFunding(
  state: PassState,
  { plan, year, retirementActionsByYear }: YearOfRun,
  taxUnit: AnnualActionTaxUnit | null,
  runPass: RunPass,
): LinkedGroupPass {
  const linkedIds = annualLinkedGroupOmissionIds(retirementActionsByYear.get(year) ?? [], year);
  if (taxUnit === null || linkedIds.length === 0) return NO_LINKED_GROUPS;
  const baseline = runCounterfactualAnnualLiability(
    state,
    plan.id,
    year,
    taxUnit,
    linkedIds,
    runPass,
  );
  if (baseline === null) return NO_LINKED_GROUPS;
  const refused = { ...NO_LINKED_GROUPS, baseline };
  const staged = probeAnnualPassUnderTransaction(
    state,
    () =>
      runPass({ ...refused, release: STAGE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS }).yearResult
        .conversionLinkedWithdrawalGroupExecution,
  );
  if (staged.status !== 'annualPassProbeRead' || staged.observation === undefined) return refused;
  const authorized = authorizeConversionLinkedWithdrawalGroups(staged.observation);
  return authorized.status === 'conversionLinkedWithdrawalGroupsAuthorized'
    ? { ...refused, release: { kind: 'proven', authorizations: authorized.authorizations } }
    : refused;
}

/** What a year's taxes and penalties are without some of its planned actions. Nothing of the run stays. */
export function runCounterfactualAnnualLiability(
  state: PassState,
  planId: string,
  taxYear: number,
  taxUnit: AnnualActionTaxUnit,
  omittedActionIds: readonly string[],
  runPass: RunPass,
): LiabilityRun | null {
  const probe = probeAnnualPassUnderTransaction(state, () =>
    runPass({ ...NO_LINKED_GROUPS, omittedActionIds: new Set(omittedActionIds) }),
  );
  if (probe.status !== 'annualPassProbeRead') return null;
  const { tax, penalties } = probe.observation.yearResult;
  const identity = mintAnnualLiabilityRunIdentity({
    planId,
    taxUnitId: taxUnit.taxUnitId,
    taxYear,
    liabilityRun: { liabilityRunKind: 'baselineT0', candidateFundingVectorEvidenceId: null },
    orderedTaxInputs: [
      ...annualLiabilityNonGroupTaxInputs(taxUnit),
      omissionTaxInput(omittedActionIds),
    ],
  });
  return { liability: exactAnnualLiabilityFromPlanDollars(tax, penalties), identity };
}
