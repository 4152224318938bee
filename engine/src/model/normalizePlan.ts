/*
 * Rewrites a stored plan document so that the plan's checks can accept it, and lists the repairs
 * made along the way. People are named on the accounts first, shared ids are then separated, and
 * the accounts left over are settled. The resulting accounts and renames are carried into the
 * scenarios, so the plan's own accounts must be finished before those. One record of the
 * household's people serves the whole pass, and without it the document comes back as it was.
 */
import { dobYear } from './household.ts';
import { isPlainRecord, type JsonRecord, stringField } from './jsonValues.ts';
import { accountIdentity, nameAccountPeople, type PlanPeople } from './nameAccountPeople.ts';
import type { PlanRepair } from './planRepairs.ts';
import {
  applySharedIdRenames,
  createSharedIdAllocator,
  planSharedIdRenames,
  repairSharedIdsInScenarios,
  type SharedIdRename,
  sharedIdListRenames,
} from './separateSharedIds.ts';
import { settleAccount } from './settleAccounts.ts';
import type { SharedIdMember } from './sharedIds.ts';
import {
  mapOperations,
  mapOperationValues,
  mapScenarioPatches,
  withMember,
} from './storedScenarios.ts';

export interface NormalizedPlan {
  /** The document itself where it needed nothing. */
  readonly raw: unknown;
  /**
   * What was changed in the plan itself; changes made inside scenarios are not listed here.
   */
  readonly repairs: readonly PlanRepair[];
}

/** Turns what earlier versions accepted into what the plan's checks accept, where the document says how. */
export function normalizeCurrentPlan(document: unknown): NormalizedPlan {
  // Three things stop the pass before it starts: a document that is no record, people who cannot
  // be told apart, and accounts that are no list.
  const people = isPlainRecord(document) ? planPeople(document['household']) : null;
  if (!isPlainRecord(document) || people === null || !Array.isArray(document['accounts'])) {
    return { raw: document, repairs: [] };
  }
  const insurance = Array.isArray(document['insurance']) ? document['insurance'] : [];
  const named = nameAccountPeople(document['accounts'], people);
  // Built from the whole document and used again for the scenarios, so that both draw their new
  // ids from one source.
  const allocate = createSharedIdAllocator(document);
  const renames = sharedIdListRenames(named.accounts, insurance, allocate);
  const rows = { accounts: named.accounts, insurance };
  const settled = named.accounts.map((account, index) => {
    // A rename points at a row by its index, so the accounts must keep their order and number
    // between finding the renames and this lookup. A renamed account gets its new id and skips
    // `settleAccount`.
    const rename = renames.find(
      ({ member }) => member.collection === 'accounts' && member.index === index,
    );
    return rename !== undefined && isPlainRecord(account)
      ? { account: { ...account, id: rename.newId }, repairs: [separationRepair(rename, rows)] }
      : settleAccount(account, named.accounts, people);
  });
  // `map` always builds a new array, so the one at hand is passed on when no account reports a
  // repair.
  const accounts = settled.some(({ repairs }) => repairs.length > 0)
    ? settled.map(({ account }) => account)
    : named.accounts;
  const scenarios = repairSharedIdsInScenarios(
    nameAccountPeopleInScenarios(document['scenarios'], people),
    accounts,
    planSharedIdRenames(named.accounts, insurance, renames),
    allocate,
  );
  const expenses = nameSpendingPhasesPerson(document['expenses'], people);

  let raw = withMember(document, 'accounts', accounts);
  // The document's own value goes in here, not the empty list used above when it is no array.
  raw = withMember(
    raw,
    'insurance',
    applySharedIdRenames(document['insurance'], 'insurance', renames),
  );
  raw = withMember(raw, 'scenarios', scenarios);
  raw = withMember(raw, 'expenses', expenses.raw);
  // Repairs follow the order of the steps. Separated accounts are already reported among the
  // settled ones, so only insurance is picked from the renames; without the filter each of those
  // accounts would be listed twice.
  return {
    raw,
    repairs: [
      ...named.repairs,
      ...settled.flatMap(({ repairs }) => repairs),
      ...renames
        .filter(({ member }) => member.collection === 'insurance')
        .map((rename) => separationRepair(rename, rows)),
      ...expenses.repairs,
    ],
  };
}

/** Null where nobody can be told apart; the parse then says what is wrong. */
function planPeople(household: unknown): PlanPeople | null {
  const people = isPlainRecord(household) ? household['people'] : undefined;
  if (!Array.isArray(people) || !isPlainRecord(people[0])) return null;
  const firstPersonId = stringField(people[0], 'id');
  if (firstPersonId === '') return null;
  // People without a text id are left out of the ids and maps, yet `twoPeople` still counts them.
  const identified = people.filter(isPlainRecord).filter(({ id }) => typeof id === 'string');
  const personIds = identified.map((person) => stringField(person, 'id'));
  const dobById = new Map<string, string>();
  const lastYearAliveById = new Map<string, number>();
  for (const person of identified) {
    const id = stringField(person, 'id');
    const { dob, longevity } = person;
    if (typeof dob !== 'string') continue;
    if (!dobById.has(id)) dobById.set(id, dob);
    const planningAge = isPlainRecord(longevity) ? longevity['planningAge'] : undefined;
    // With a birth year of 1962 and a planning age of 95 this gives 2057. Without a numeric age it
    // is NaN, and the person gets no entry in the map.
    const lastYearAlive = typeof planningAge === 'number' ? dobYear(dob) + planningAge : Number.NaN;
    if (Number.isFinite(lastYearAlive)) lastYearAliveById.set(id, lastYearAlive);
  }
  return { personIds, firstPersonId, twoPeople: people.length > 1, dobById, lastYearAliveById };
}

function separationRepair(
  { member, keeper, newId }: SharedIdRename,
  rows: Record<SharedIdMember['collection'], readonly unknown[]>,
): PlanRepair {
  // A row that is no record is read as an empty one, so the fields can still be looked up.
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

/** Silent inside scenarios: people hear of their plan, not of each variant of it. */
function nameAccountPeopleInScenarios(scenarios: unknown, people: PlanPeople): unknown {
  const name = (accounts: unknown) =>
    Array.isArray(accounts) ? nameAccountPeople(accounts, people).accounts : accounts;
  // A patch either lists operations or holds its accounts directly. Among operations only the
  // exact path `/accounts` is touched; one on `/accounts/0` passes unchanged.
  return mapScenarioPatches(scenarios, (patch) =>
    Array.isArray(patch['operations'])
      ? mapOperations(patch, patch['operations'], (operation) =>
          operation['path'] === '/accounts' ? mapOperationValues(operation, name) : operation,
        )
      : withMember(patch, 'accounts', name(patch['accounts'])),
  );
}

function nameSpendingPhasesPerson(
  expenses: unknown,
  { twoPeople, firstPersonId }: PlanPeople,
): NormalizedPlan {
  // `hasOwn` looks for the member and not its value, so even a stored null counts as an answer and
  // stays.
  if (!twoPeople || !isPlainRecord(expenses) || Object.hasOwn(expenses, 'phasesAgeOf')) {
    return { raw: expenses, repairs: [] };
  }
  // The person is written either way, but the repair is reported only where there is at least one
  // phase for it to matter to.
  const { phases } = expenses;
  return {
    raw: { ...expenses, phasesAgeOf: firstPersonId },
    repairs:
      Array.isArray(phases) && phases.length > 0
        ? [{ kind: 'spendingPhasesPersonNamed', personId: firstPersonId }]
        : [],
  };
}
