import { STAGE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS } from '../../actions/actionPreflight.ts';
import { exactAnnualLiabilityFromPlanDollars } from '../../actions/linkedWithdrawals/annualLiability.ts';
import { authorizeConversionLinkedWithdrawalGroups } from '../../actions/linkedWithdrawals/groupAuthorization.ts';
import type { LinkedGroupExecution } from '../../actions/linkedWithdrawals/groupExecution.ts';
import {
  type CounterfactualLiability,
  mintAnnualLiabilityRunIdentity,
  omissionTaxInput,
} from '../../actions/linkedWithdrawals/liabilityRun.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';
import { probeAnnualPassUnderTransaction } from '../annualPass/annualPassTransaction.ts';
import type { PassState } from '../annualPass/passState.ts';
import {
  type AnnualActionTaxUnit,
  annualLiabilityNonGroupTaxInputs,
  annualLinkedGroupOmissionIds,
} from '../annualPass/taxUnit/taxUnitIdentity.ts';
import type { YearOfRun } from '../annualPass/yearFacts.ts';
import { type LinkedGroupPass, NO_LINKED_GROUPS } from './linkedGroupPass.ts';
import type { AnnualPass } from './secondHalf.ts';

type RunPass = (pass: LinkedGroupPass) => AnnualPass;

/**
 * Lets withdrawals pay the tax of a year's conversions if they pay it to the cent. To find out, the
 * year is run without these actions, which shows the taxes that are due anyway, and then once with
 * them on trial.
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
  if (baseline.status !== 'counterfactualAnnualLiabilityRead') return NO_LINKED_GROUPS;
  const refused = { ...NO_LINKED_GROUPS, baseline };
  const staged = probeAnnualPassUnderTransaction(
    state,
    () =>
      runPass({ ...refused, release: STAGE_ANNUAL_CONVERSION_LINKED_WITHDRAWALS }).yearResult
        .conversionLinkedWithdrawalGroupExecution,
  );
  if (staged.status !== 'annualPassProbeRead' || staged.observation === undefined) return refused;
  const authorized = authorizeConversionLinkedWithdrawalGroups(staged.observation);
  if (authorized.status === 'conversionLinkedWithdrawalGroupsAuthorized') {
    return { ...refused, release: { kind: 'proven', authorizations: authorized.authorizations } };
  }
  switch (authorized.reason) {
    case 'fundingMismatched':
      return { ...refused, requiredFundingAmounts: requiredFundingAmounts(staged.observation) };
    // If an IRA contains after-tax money, for example, the taxed part of its conversion is known
    // only at the end of the year.
    case 'fundingUnevaluated':
      return NO_LINKED_GROUPS;
    default:
      return refused;
  }
}

function requiredFundingAmounts({ funding }: LinkedGroupExecution): ReadonlyMap<string, UsdCents> {
  const members = funding.status === 'annualGroupEvaluated' ? funding.members : [];
  return new Map(
    members.map((member) => [member.conversionActionId, member.requiredFundingAmount]),
  );
}

/**
 * Runs a year without some of its planned actions to find its taxes and penalties. All changes of
 * the run are undone.
 */
export function runCounterfactualAnnualLiability(
  state: PassState,
  planId: string,
  taxYear: number,
  taxUnit: AnnualActionTaxUnit,
  omittedActionIds: readonly string[],
  runPass: RunPass,
): CounterfactualLiability {
  if (!areDistinctIds(omittedActionIds)) return refuse('requestInvalid', REPEATED_OR_BLANK);
  const probe = probeAnnualPassUnderTransaction(state, () =>
    runPass({ ...NO_LINKED_GROUPS, omittedActionIds: new Set(omittedActionIds) }),
  );
  if (probe.status !== 'annualPassProbeRead') return refuse('annualPassThrew', PASS_THREW);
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
  return {
    status: 'counterfactualAnnualLiabilityRead',
    liability: exactAnnualLiabilityFromPlanDollars(tax, penalties),
    identity,
  };
}

const REPEATED_OR_BLANK = 'The omitted action IDs must be a set of distinct nonblank identifiers.';
const PASS_THREW = 'The counterfactual annual pass threw; its mutations were rolled back.';

type Refused = Extract<CounterfactualLiability, { readonly detail: string }>;

function refuse(reason: Refused['reason'], detail: string): Refused {
  return { status: 'counterfactualAnnualLiabilityRefused', reason, detail };
}

function areDistinctIds(ids: readonly string[]): boolean {
  return ids.every((id) => id.trim() !== '') && new Set(ids).size === ids.length;
}
