/*
 * Carries out the planned withdrawals against the year's rows and adds up the money they bring in.
 * The rows named by the requests supply opening balances and, for taxable accounts, cost basis and
 * ownership; `executeOrdinaryWithdrawals` turns these into evidence of what the actions moved.
 * `take` then applies that evidence, allocation by allocation, to the rows themselves and to one
 * running total. The execution is returned as well, since `haveReleasedWithdrawalsMoved` looks up
 * outcomes in it by action id.
 */
import type { ActionPreflight } from '../../../actions/actionPreflight.ts';
import { isReleasedGroup } from '../../../actions/linkedWithdrawals/linkedGroups.ts';
import {
  executeOrdinaryWithdrawals,
  type OrdinaryWithdrawalExecution,
} from '../../../actions/withdrawals/executeOrdinaryWithdrawals.ts';
import type { TaxableAccountSnapshot } from '../../../actions/withdrawals/taxableWithdrawalBasis.ts';
import type { WithdrawalCharacter } from '../../../actions/withdrawals/withdrawalEvidence.ts';
import { deriveActionStructuralId } from '../../../foundation/structuralIds.ts';
import { planDollarsToLedgerCents } from '../../../model/exactCents.ts';
import type { UsdCents } from '../../../model/fieldKinds.ts';
import { equityBasisAfter } from '../ledger/equityBasisAfter.ts';
import type { BalanceRow } from '../passState.ts';
import {
  type AnnualActionTaxUnit,
  conversionFundingTaxUnitEvidence,
} from '../taxUnit/taxUnitIdentity.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { personAliveEvidence } from './actionEvidence.ts';
import { movedAmount } from './movedAmount.ts';

/** The money from planned withdrawals, in all and by type of account. */
export interface WithdrawnByName {
  /**
   * Equals the sum of `cash`, `equityCompensation` and `taxableProceeds`. `capitalGainOrLoss` is
   * not a further part of it and is negative after a net loss.
   */
  readonly proceeds: number;
  readonly cash: number;
  readonly equityCompensation: number;
  readonly taxableProceeds: number;
  readonly capitalGainOrLoss: number;
}

export const NOTHING_WITHDRAWN: WithdrawnByName = {
  proceeds: 0,
  cash: 0,
  equityCompensation: 0,
  taxableProceeds: 0,
  capitalGainOrLoss: 0,
};

/** Takes the year's planned withdrawals out of cash, taxable accounts and vested shares. */
export function takeNamedWithdrawals(
  year: YearOfRun,
  taxUnit: AnnualActionTaxUnit | null,
  { withdrawals: requests, linkedGroups }: ActionPreflight,
): { readonly execution: OrdinaryWithdrawalExecution; readonly withdrawn: WithdrawnByName } {
  const sources = sourcesOf(year, requests);
  const execution = executeOrdinaryWithdrawals({
    year: year.year,
    plan: year.plan,
    requests,
    openingBalances: new Map(
      sources.map(({ account, balance }) => [account.id, planDollarsToLedgerCents(balance)]),
    ),
    taxableAccountSnapshots: taxUnit ? snapshotsOf(year, sources, taxUnit) : new Map(),
    runtimeEvidence: {
      personAliveEvidence: requests.map((request) => personAliveEvidence(year, request)),
    },
    linkedGroups,
  });
  // Copied because `take` adds to the object, while `NOTHING_WITHDRAWN` is exported and shared.
  const withdrawn = { ...NOTHING_WITHDRAWN };
  for (const { allocations, taxCharacter } of execution.evidence) {
    for (const { sourceAccountId, executedAmount } of allocations) {
      const row = year.balanceById.get(sourceAccountId);
      if (row === undefined || executedAmount === 0) continue;
      // The tax character covers the whole action, which may draw on several accounts, so only the
      // parts of this account may change its basis.
      const character = taxCharacter.filter((part) => part.sourceAccountId === sourceAccountId);
      take(row, executedAmount, character, withdrawn);
    }
  }
  return { execution, withdrawn };
}

function sourcesOf(year: YearOfRun, requests: ActionPreflight['withdrawals']): BalanceRow[] {
  // Other kinds of request contribute no ids. Two requests may share an account: the set and the
  // filter below do not repeat its row, and they keep the order of the year's balances.
  const ids = new Set(
    requests.flatMap((request) =>
      request.kind === 'ordinaryWithdrawal'
        ? request.allocations.map((allocation) => allocation.sourceAccountId as string)
        : [],
    ),
  );
  return year.annualIdKeyedBalances.filter(({ account }) => ids.has(account.id));
}

/**
 * Describes the taxable accounts that belong to one person of the tax unit. Leaves out joint
 * accounts, because their income belongs to no single person.
 */
function snapshotsOf(
  { year }: YearOfRun,
  sources: readonly BalanceRow[],
  taxUnit: AnnualActionTaxUnit,
): Map<string, TaxableAccountSnapshot> {
  const snapshots = new Map<string, TaxableAccountSnapshot>();
  for (const { account, costBasis } of sources) {
    const { id: accountId, type, ownerPersonId } = account;
    if (type !== 'taxable' || ownerPersonId === null) continue;
    if (!taxUnit.members.includes(ownerPersonId)) continue;
    // Both ownership ids are derived from the owner, year, filing status and members, and not just
    // from the account.
    const parts = [accountId, ownerPersonId, year, taxUnit.federalFilingStatus, taxUnit.members];
    snapshots.set(accountId, {
      accountId,
      openingCostBasis: planDollarsToLedgerCents(costBasis),
      ownership: {
        ownerPersonId,
        accountOwnershipEvidenceId: deriveActionStructuralId('projection-account-ownership', parts),
        attributionEvidenceId: deriveActionStructuralId('projection-taxable-attribution', parts),
      },
      taxUnit: conversionFundingTaxUnitEvidence(taxUnit, year),
    });
  }
  return snapshots;
}

function take(
  row: BalanceRow,
  executed: UsdCents,
  character: readonly WithdrawalCharacter[],
  withdrawn: { -readonly [Figure in keyof WithdrawnByName]: number },
): void {
  const amount = movedAmount(executed, row.balance);
  // The evidence is in cents and the rows are in dollars, hence the division by 100.
  const dollarsOf = (kind: WithdrawalCharacter['kind']) =>
    character.reduce((sum, part) => (part.kind === kind ? sum + part.amount : sum), 0) / 100;
  if (row.account.type === 'equityComp') {
    // Gets the row with its balance still undiminished, since the debit comes at the end of the
    // method. Debiting first would hand it a different starting point.
    row.costBasis = equityBasisAfter(row, amount);
    withdrawn.equityCompensation += amount;
  } else if (row.account.type === 'taxable') {
    // A sale of $1,000 with 60,000 cents of returned basis and 40,000 cents of gain lowers the
    // cost basis by $600 and adds $400 to the gain. The floor of 0 keeps the basis from turning
    // negative.
    row.costBasis = Math.max(0, row.costBasis - dollarsOf('basisReturn'));
    withdrawn.taxableProceeds += amount;
    withdrawn.capitalGainOrLoss += dollarsOf('capitalGain') - dollarsOf('capitalLoss');
  } else {
    withdrawn.cash += amount;
  }
  row.balance -= amount;
  withdrawn.proceeds += amount;
}

/** Whether each withdrawal that may pay a conversion's tax was carried out as a whole. */
export function haveReleasedWithdrawalsMoved(
  { linkedGroups }: ActionPreflight,
  execution: OrdinaryWithdrawalExecution | null,
): boolean {
  // With no released group the answer is true, even without an execution. Otherwise a null
  // execution, a missing action or an outcome other than `executed` makes it false.
  return linkedGroups
    .filter(isReleasedGroup)
    .every(({ withdrawalActionId }) =>
      execution?.evidence.some(
        ({ actionId, outcome }) => actionId === withdrawalActionId && outcome === 'executed',
      ),
    );
}
