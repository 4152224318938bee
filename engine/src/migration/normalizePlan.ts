import { canonicalStoredJson } from '../foundation/canonicalJson.ts';
import { isPlainRecord, type JsonRecord, stringField } from '../foundation/jsonValues.ts';
import type { SharedIdMember } from '../model/sharedIds.ts';
import { nameAccountPeople } from './nameAccountPeople.ts';
import type { PlanRepair } from './planRepairs.ts';
import { scenarioDocument } from './scenarioDocument.ts';
import {
  applySharedIdRenames,
  createSharedIdAllocator,
  planSharedIdRenames,
  repairSharedIdsInScenarios,
  type SharedIdRename,
  sharedIdListRenames,
} from './separateSharedIds.ts';
import { settleAccount } from './settleAccounts.ts';
import { accountIdentity, type ChangedAccounts, changeAccounts } from './storedAccounts.ts';
import { type StoredPeople, storedPeople } from './storedPeople.ts';
import {
  mapOperations,
  mapOperationValues,
  mapScenarioPatches,
  mapUnlessSame,
  withMember,
} from './storedScenarios.ts';

export interface NormalizedPlan {
  /** The repaired document. The same object as before if nothing had to change. */
  readonly raw: unknown;
  readonly repairs: readonly PlanRepair[];
}

/**
 * Repairs what earlier versions accepted and the plan's checks now refuse, as far as the document
 * shows how.
 */
export function normalizeCurrentPlan(document: unknown): NormalizedPlan {
  const people = isPlainRecord(document) ? storedPeople(document['household']) : null;
  if (!isPlainRecord(document) || people === null || !Array.isArray(document['accounts'])) {
    return { raw: document, repairs: [] };
  }
  const named = nameAccountPeople(document['accounts'], people);
  const rows: SharedIdLists = {
    accounts: named.accounts,
    insurance: Array.isArray(document['insurance']) ? document['insurance'] : [],
  };
  const allocate = createSharedIdAllocator(document);
  const renames = sharedIdListRenames(rows.accounts, rows.insurance, allocate);
  const settled = settleAccounts(rows, renames, people);
  const scenarios = repairSharedIdsInScenarios(
    settleAccountsInScenarios(document, settledByContent(rows.accounts, settled.accounts), people),
    settled.accounts,
    planSharedIdRenames(rows.accounts, rows.insurance, renames),
    allocate,
  );
  const insurance = applySharedIdRenames(document['insurance'], 'insurance', renames);
  const expenses = nameSpendingPhasesPerson(document['expenses'], people);

  let raw = withMember(document, 'accounts', settled.accounts);
  raw = withMember(raw, 'insurance', insurance);
  raw = withMember(raw, 'scenarios', scenarios);
  raw = withMember(raw, 'expenses', expenses.raw);
  return {
    raw,
    repairs: [
      ...named.repairs,
      ...settled.repairs,
      ...renames
        .filter(({ member }) => member.collection === 'insurance')
        .map((rename) => separationRepair(rename, rows)),
      ...expenses.repairs,
    ],
  };
}

type SharedIdLists = Record<SharedIdMember['collection'], readonly unknown[]>;

/** Gives accounts the new ids in `renames`, and repairs the other accounts. */
function settleAccounts(
  rows: SharedIdLists,
  renames: readonly SharedIdRename[],
  people: StoredPeople,
): ChangedAccounts {
  return changeAccounts(rows.accounts, (account, index) => {
    const rename = renames.find(
      ({ member }) => member.collection === 'accounts' && member.index === index,
    );
    return rename === undefined
      ? settleAccount(account, rows.accounts, people)
      : {
          account: { ...account, id: rename.newId },
          repair: separationRepair(rename, rows),
        };
  });
}

function separationRepair(
  { member, keeper, newId }: SharedIdRename,
  rows: SharedIdLists,
): PlanRepair {
  const rowOf = ({ collection, index }: SharedIdMember): JsonRecord => {
    const row = rows[collection][index];
    return isPlainRecord(row) ? row : {};
  };
  return {
    kind: 'sharedIdSeparated',
    ...accountIdentity(rowOf(member)),
    newAccountId: newId,
    renamedType: member.channel,
    keptName: stringField(rowOf(keeper), 'name'),
    keptType: stringField(rowOf(keeper), keeper.collection === 'accounts' ? 'type' : 'kind'),
  };
}

/** The plan's accounts that were changed, by their canonical JSON before the change. */
function settledByContent(
  stored: readonly unknown[],
  settled: readonly unknown[],
): ReadonlyMap<string, unknown> {
  return new Map(
    stored.flatMap((account, index) =>
      account === settled[index] ? [] : [[canonicalStoredJson(account), settled[index]] as const],
    ),
  );
}

/**
 * Repairs the accounts in scenarios in the same way as the plan's, because otherwise the scenarios
 * would no longer fit the plan. Users are told only about the repairs of their plan. So `purchase`
 * and `lumpSumElection` are changed only in exact copies of the plan's accounts. An annuity that
 * nobody lives to buy is always removed.
 */
function settleAccountsInScenarios(
  document: JsonRecord,
  settledPlanAccounts: ReadonlyMap<string, unknown>,
  planPeople: StoredPeople,
): unknown {
  const settleFor = (peopleOf: () => StoredPeople) => (stored: unknown) => {
    if (!Array.isArray(stored)) return stored;
    const people = peopleOf();
    const { accounts } = nameAccountPeople(stored, people);
    return mapUnlessSame(accounts, (account) => {
      const change = isPlainRecord(account) ? settleAccount(account, accounts, people) : null;
      if (change === null) return account;
      return change.repair.kind === 'accountOwnerBackFilled'
        ? change.account
        : (settledPlanAccounts.get(canonicalStoredJson(account)) ?? account);
    });
  };
  const settleReplaced = settleFor(() => planPeople);
  return mapScenarioPatches(document['scenarios'], (patch) => {
    // The people are read only if needed: a scenario that writes no accounts does not need them.
    const settle = settleFor(() => peopleInScenario(document, patch, planPeople));
    return Array.isArray(patch['operations'])
      ? mapOperations(patch, patch['operations'], (operation) =>
          operation['path'] === '/accounts'
            ? mapOperationValues(operation, settle, settleReplaced)
            : operation,
        )
      : withMember(patch, 'accounts', settle(patch['accounts']));
  });
}

/**
 * The people of a scenario's plan. A scenario may change how long they live, and with it who can
 * buy an annuity. Accounts without an owner still belong to the plan's first person, unless the
 * scenario leaves that person out.
 */
function peopleInScenario(
  document: JsonRecord,
  patch: JsonRecord,
  planPeople: StoredPeople,
): StoredPeople {
  const people = storedPeople(scenarioDocument(document, patch)['household']) ?? planPeople;
  const { firstPersonId } = planPeople;
  return people.personIds.includes(firstPersonId) ? { ...people, firstPersonId } : people;
}

function nameSpendingPhasesPerson(
  expenses: unknown,
  { twoPeople, firstPersonId }: StoredPeople,
): NormalizedPlan {
  if (!twoPeople || !isPlainRecord(expenses) || Object.hasOwn(expenses, 'phasesAgeOf')) {
    return { raw: expenses, repairs: [] };
  }
  const { phases } = expenses;
  return {
    raw: { ...expenses, phasesAgeOf: firstPersonId },
    repairs:
      Array.isArray(phases) && phases.length > 0
        ? [{ kind: 'spendingPhasesPersonNamed', personId: firstPersonId }]
        : [],
  };
}
