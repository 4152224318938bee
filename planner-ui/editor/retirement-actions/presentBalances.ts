import type { PersonAliveEvidence } from '#engine/actions/eligibility/runtimeEvidence.ts';
import { recordOfRequest } from '#engine/actions/publication/actionRecord.ts';
import {
  executeOrdinaryWithdrawals,
  type OrdinaryWithdrawalExecution,
} from '#engine/actions/withdrawals/executeOrdinaryWithdrawals.ts';
import type { TaxableAccountSnapshot } from '#engine/actions/withdrawals/taxableWithdrawalBasis.ts';
import type { UsdCents } from '#engine/model/fieldKinds.ts';
import type { Plan, RetirementActionRequest } from '#engine/model/plan.ts';
import { ledgerCentsOf } from './ledgerAmounts.ts';
import { isWithdrawalSource } from './manualSupport.ts';
import { peopleAlive, projectedTaxUnit } from './projectedTaxUnit.ts';

/** Tries out a year's planned withdrawals on today's balances, without changing the plan. */
export function executeOnPresentBalances(plan: Plan, year: number): OrdinaryWithdrawalExecution {
  const requests = plan.strategies.retirementActions.filter((action) => action.year === year);
  return executeOrdinaryWithdrawals({
    year,
    plan,
    requests,
    openingBalances: openingBalances(plan),
    taxableAccountSnapshots: taxableSnapshots(plan, year),
    runtimeEvidence: {
      personAliveEvidence: requests.flatMap((request) => aliveEvidence(plan, request)),
    },
    linkedGroups: [],
  });
}

function openingBalances({ accounts }: Plan): ReadonlyMap<string, UsdCents> {
  const balances = new Map<string, UsdCents>();
  for (const { id, balance } of accounts.filter(isWithdrawalSource)) {
    const cents = ledgerCentsOf(balance);
    if (cents !== null) balances.set(id, cents);
  }
  return balances;
}

/**
 * The tax facts about taxable accounts. Leaves out joint accounts, because the income has to be one
 * person's.
 */
function taxableSnapshots(plan: Plan, year: number): ReadonlyMap<string, TaxableAccountSnapshot> {
  const snapshots = new Map<string, TaxableAccountSnapshot>();
  const unit = projectedTaxUnit(plan, year);
  if (unit === null) return snapshots;
  const { memberPersonIds, filingStatus } = unit;
  for (const account of plan.accounts) {
    const { id: accountId, ownerPersonId } = account;
    if (account.type !== 'taxable' || ownerPersonId === null) continue;
    const openingCostBasis = ledgerCentsOf(account.costBasis);
    if (openingCostBasis === null || !memberPersonIds.includes(ownerPersonId)) continue;
    const identity = [year, filingStatus, memberPersonIds, accountId, ownerPersonId];
    snapshots.set(accountId, {
      accountId,
      openingCostBasis,
      ownership: {
        ownerPersonId,
        accountOwnershipEvidenceId: previewId('ownership', identity),
        attributionEvidenceId: previewId('attribution', identity),
      },
      taxUnit: {
        taxUnitId: previewId('tax-unit', identity),
        taxUnitMemberPersonIds: memberPersonIds,
        federalFilingStatus: filingStatus,
        stateFilingStatusId: previewId('state-filing', identity),
        taxUnitEvidenceId: previewId('tax-unit-evidence', identity),
        taxYear: year,
      },
    });
  }
  return snapshots;
}

/**
 * Records whether the person of an action is alive in its year. Empty for a yearly total, which
 * names no person.
 */
function aliveEvidence(
  plan: Plan,
  request: RetirementActionRequest,
): readonly PersonAliveEvidence[] {
  const { actionId, personId, year, scheduledDate } = recordOfRequest(request);
  if (personId === null) return [];
  return [
    {
      evidenceId: previewId('alive', [actionId, personId, year, scheduledDate]),
      actionId,
      personId,
      actionYear: year,
      actionDate: scheduledDate,
      alive: peopleAlive(plan, year).some(({ id }) => id === personId),
    },
  ];
}

function previewId(what: string, identity: readonly unknown[]): string {
  return `planner-preview-${what}:${JSON.stringify(identity)}`;
}
