/*
 * Gives new ids to account and insurance rows that share an id with another row, in the plan and
 * then in its scenarios. The renames come from both lists together, are applied list by list, and
 * are also turned into a lookup through which scenario copies follow the plan rows they match.
 * What a scenario still shares after that is separated within the scenario. The lookup has to be
 * built from plan rows that still have their old ids, because its keys contain them. Plan and
 * scenarios should use one allocator, since it remembers the ids it has handed out.
 */
import { canonicalStoredJson } from '../foundation/canonicalJson.ts';
import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';
import {
  accountChannel,
  type IdChannel,
  policyChannel,
  type SharedIdMember,
  sharedIdGroups,
  sharedIdRenames,
} from '../model/sharedIds.ts';
import { rawSharedIdRows } from '../scenarios/scenarioSharedIds.ts';
import { mapOperations, mapScenarioPatches, presentBefore, withMember } from './storedScenarios.ts';

type Collection = SharedIdMember['collection'];
type Suffix = 'property' | 'debt' | 'policy';

/** Returns a new id. No string in the document is equal to it. */
export type SharedIdAllocator = (id: string, suffix: Suffix, ordinal: number) => string;

/** A row that takes a new id, since another row keeps the one they shared. */
export interface SharedIdRename {
  readonly member: SharedIdMember;
  readonly keeper: SharedIdMember;
  readonly newId: string;
}

/** Creates an allocator that returns the same new id for the same arguments. */
export function createSharedIdAllocator(document: unknown): SharedIdAllocator {
  const allocated = new Map<string, string>();
  let used: Set<string> | undefined;
  return (id, suffix, ordinal) => {
    // Written as JSON so that no character inside an id can make two different questions look the
    // same.
    const question = JSON.stringify([id, suffix, ordinal]);
    const known = allocated.get(question);
    if (known !== undefined) return known;
    // The document's texts are collected only now, because without shared ids nobody needs them.
    used ??= collectDocumentStrings(document);
    // The ordinal tells questions apart but is not part of the id. For `home` and `debt`, ordinal
    // 1 gives `home-debt` and ordinal 2 then gives `home-debt-2`, as the first is in use by then.
    let newId = `${id}-${suffix}`;
    for (let count = 2; used.has(newId); count += 1) newId = `${id}-${suffix}-${count}`;
    // Without this, the next question about the same id and suffix would receive the same text
    // again.
    used.add(newId);
    allocated.set(question, newId);
    return newId;
  };
}

/** Every text value of a document, names and notes included. */
export function collectDocumentStrings(value: unknown, into = new Set<string>()): Set<string> {
  const open = [value];
  // The loop also reaches what is pushed while it runs, so deep nesting needs no recursion. A
  // value that contains itself would keep it running forever.
  for (const current of open) {
    if (typeof current === 'string') into.add(current);
    else if (typeof current === 'object' && current !== null) {
      for (const member of Object.values(current)) open.push(member);
    }
  }
  return into;
}

/**
 * Finds the rows of both lists that must give up a shared id and asks the allocator for a new one
 * for each. Both lists are needed in one call, because an account and a policy are grouped
 * together here.
 */
export function sharedIdListRenames(
  accounts: readonly unknown[],
  insurance: readonly unknown[],
  allocate: SharedIdAllocator,
): SharedIdRename[] {
  const accountRows = rawSharedIdRows(accounts, ({ type }) => accountChannel(type));
  const policyRows = rawSharedIdRows(insurance, ({ kind }) => policyChannel(kind));
  const groups = sharedIdGroups(accountRows, policyRows);
  const counts = new Map<string, number>();
  return sharedIdRenames(groups).flatMap((member) => {
    // Found by object identity, so the renames must hold the very members that the groups hold.
    const group = groups.find(({ members }) => members.includes(member));
    if (group === undefined) return [];
    const suffix = suffixOf(member.channel);
    // Counted by suffix and not by channel, because several channels can end up as `policy`. With
    // a count for each channel, two such rows of one id would both ask with ordinal 1 and get the
    // same new id.
    const key = JSON.stringify([group.id, suffix]);
    const ordinal = (counts.get(key) ?? 0) + 1;
    counts.set(key, ordinal);
    return [{ member, keeper: group.keeper, newId: allocate(group.id, suffix, ordinal) }];
  });
}

/**
 * Renames address rows by index, so `list` must have the order it had when they were worked out.
 * Anything but an array is returned unchanged.
 */
export function applySharedIdRenames(
  list: unknown,
  collection: Collection,
  renames: readonly SharedIdRename[],
): unknown {
  const newIds = new Map(
    renames
      .filter(({ member }) => member.collection === collection)
      .map(({ member, newId }) => [member.index, newId]),
  );
  return Array.isArray(list) ? withNewIds(list, newIds) : list;
}

/** A row of the plan, with what its copies in scenarios are recognized by. */
interface PlanRow {
  readonly content: string;
  /**
   * The canonical text of each member by its name, for counting how much an edited copy still
   * agrees with this row.
   */
  readonly fields: ReadonlyMap<string, string>;
  readonly name: unknown;
  /**
   * Taken from `type` in accounts and from `kind` in insurance.
   */
  readonly type: unknown;
  /** Null where the row keeps its id. */
  readonly newId: string | null;
}

/**
 * The plan's rows whose shared id was separated. The key is what their copies in scenarios have in
 * common: the list, the old id and the `IdChannel`.
 */
export type PlanRenames = ReadonlyMap<string, readonly PlanRow[]>;

/**
 * Builds the lookup for `followPlanSharedIdRenames`. Rows that keep their id are entered too, with
 * null, so that a scenario's copy of such a row can claim it and does not take the new id of its
 * neighbour.
 */
export function planSharedIdRenames(
  accounts: readonly unknown[],
  insurance: readonly unknown[],
  renames: readonly SharedIdRename[],
): PlanRenames {
  const rowsByKey = new Map<string, PlanRow[]>();
  for (const [collection, list] of [
    ['accounts', accounts],
    ['insurance', insurance],
  ] as const) {
    const own = renames.filter(({ member }) => member.collection === collection);
    if (own.length === 0) continue;
    for (const [index, row] of list.entries()) {
      const key = correspondenceKeyOf(collection, row);
      // Rows without a text id or without a channel have no key and cannot be followed.
      if (key === null || !isPlainRecord(row)) continue;
      const entry: PlanRow = {
        content: canonicalStoredJson(row),
        fields: canonicalFields(row),
        name: row['name'],
        type: row[sharedIdTypeField(collection)],
        newId: own.find(({ member }) => member.index === index)?.newId ?? null,
      };
      rowsByKey.set(key, [...(rowsByKey.get(key) ?? []), entry]);
    }
  }
  // Keys under which no row was renamed are dropped, so an empty map means that scenarios have
  // nothing to follow.
  return new Map([...rowsByKey].filter(([, rows]) => rows.some(({ newId }) => newId !== null)));
}

/**
 * Gives a scenario's copies of separated rows the same new ids as in the plan. An exact copy is
 * known by its content, an edited one by its name, its type and the most members in common.
 */
export function followPlanSharedIdRenames(
  list: readonly unknown[],
  collection: Collection,
  planRenames: PlanRenames,
): readonly unknown[] {
  if (planRenames.size === 0) return list;
  const newIds = new Map<number, string>();
  const candidates = list.flatMap((row, index) => {
    const key = correspondenceKeyOf(collection, row);
    return key !== null && isPlainRecord(row) && planRenames.has(key) ? [{ row, index, key }] : [];
  });
  for (const [key, copies] of Map.groupBy(candidates, (candidate) => candidate.key)) {
    // The plan rows under this key that no copy has claimed yet. Claiming removes a row, so two
    // copies never get the id of the same one.
    const open = new Set(planRenames.get(key));
    const claim = (index: number, entry: PlanRow) => {
      open.delete(entry);
      // A copy of a row that keeps its id uses up that row, but is not renamed itself.
      if (entry.newId !== null) newIds.set(index, entry.newId);
    };
    // The filter also claims. Exact copies go first across the whole group, so that an edited copy
    // cannot take a row whose exact copy comes later in the list.
    const edited = copies.filter(({ row, index }) => {
      const content = canonicalStoredJson(row);
      const original = [...open].find((entry) => entry.content === content);
      if (original !== undefined) claim(index, original);
      return original === undefined;
    });
    const paired = new Set<number>();
    // The best pairs are settled first. If X matches P with 5 members, Y matches P with 3 and Y
    // matches Q with 2, then X takes P, the pair of Y and P is skipped, and Y takes Q. A copy left
    // without a partner keeps its id here.
    for (const { index, entry } of closestPairs(edited, [...open], sharedIdTypeField(collection))) {
      if (paired.has(index) || !open.has(entry)) continue;
      paired.add(index);
      claim(index, entry);
    }
  }
  return withNewIds(list, newIds);
}

/** Separates the shared ids inside scenarios as they were separated in the plan. */
export function repairSharedIdsInScenarios(
  scenarios: unknown,
  planAccounts: readonly unknown[],
  planRenames: PlanRenames,
  allocate: SharedIdAllocator,
): unknown {
  const repair = (accounts: unknown, insurance: unknown) =>
    repairSharedIds({ accounts, insurance }, planAccounts, planRenames, allocate);
  return mapScenarioPatches(scenarios, (patch) => {
    // A patch without an array of operations carries the lists as its own members.
    if (!Array.isArray(patch['operations'])) {
      const { accounts, insurance } = repair(patch['accounts'], patch['insurance']);
      return withMember(withMember(patch, 'accounts', accounts), 'insurance', insurance);
    }
    const operations = patch['operations'].filter(isPlainRecord);
    // Both edits are looked up before either is rewritten, because an id can be shared between an
    // account and a policy.
    const accountEdit = operations.find(({ path }) => path === '/accounts');
    const policyEdit = operations.find(({ path }) => path === '/insurance');
    const written = repair(accountEdit?.['value'], policyEdit?.['value']);
    // The values from before the edit are repaired on their own, with the same plan rows and
    // allocator, so that they follow the plan's new ids as well.
    const replaced = repair(valueBefore(accountEdit), valueBefore(policyEdit));
    return mapOperations(patch, patch['operations'], (operation) => {
      if (operation === accountEdit) return rewrite(operation, written.accounts, replaced.accounts);
      if (operation === policyEdit)
        return rewrite(operation, written.insurance, replaced.insurance);
      return operation;
    });
  });
}

interface StoredLists {
  readonly accounts: unknown;
  readonly insurance: unknown;
}

/**
 * Follows the plan first and separates what is still shared afterwards. The other way round,
 * copies would already have lost the old id by which they are matched to plan rows.
 */
function repairSharedIds(
  { accounts, insurance }: StoredLists,
  planAccounts: readonly unknown[],
  planRenames: PlanRenames,
  allocate: SharedIdAllocator,
): StoredLists {
  const follow = (list: unknown, collection: Collection) =>
    Array.isArray(list) ? followPlanSharedIdRenames(list, collection, planRenames) : null;
  const ownAccounts = follow(accounts, 'accounts');
  const ownPolicies = follow(insurance, 'insurance');
  // Without a list of its own, the scenario has no row that could be renamed.
  if (ownAccounts === null && ownPolicies === null) return { accounts, insurance };
  let taken: Set<unknown> | undefined;
  // The common allocator repeats its answer for the same question, and a copy may already have
  // that id from the plan. If `home-debt` is taken here, ordinal 1 is raised to 2, which gives
  // another id, until one is free in this scenario.
  const allocateHere: SharedIdAllocator = (id, suffix, ordinal) => {
    // Read after the copies have followed the plan, so their new ids count as taken.
    taken ??= new Set(
      [...(ownAccounts ?? []), ...(ownPolicies ?? [])]
        .filter(isPlainRecord)
        .map((row) => row['id']),
    );
    let raised = ordinal;
    while (taken.has(allocate(id, suffix, raised))) raised += 1;
    const newId = allocate(id, suffix, raised);
    taken.add(newId);
    return newId;
  };
  // A scenario without accounts of its own has the plan's.
  const renames = sharedIdListRenames(ownAccounts ?? planAccounts, ownPolicies ?? [], allocateHere);
  return {
    accounts: applySharedIdRenames(ownAccounts ?? accounts, 'accounts', renames),
    insurance: applySharedIdRenames(ownPolicies ?? insurance, 'insurance', renames),
  };
}

function valueBefore(operation: JsonRecord | undefined): unknown {
  return operation === undefined ? undefined : presentBefore(operation)?.['value'];
}

/**
 * Rewrites the new value and, if the operation has one, the value it replaced. An operation
 * without a previous value does not gain one.
 */
function rewrite(operation: JsonRecord, value: unknown, replaced: unknown): JsonRecord {
  const written = withMember(operation, 'value', value);
  const before = presentBefore(operation);
  return before === null
    ? written
    : withMember(written, 'before', withMember(before, 'value', replaced));
}

/**
 * Pairs of a copy and an original with the same name and type. Pairs with the most equal members
 * come first.
 */
function closestPairs(
  copies: readonly { readonly row: JsonRecord; readonly index: number }[],
  originals: readonly PlanRow[],
  typeField: string,
): { readonly index: number; readonly entry: PlanRow }[] {
  // Sorting is stable, so among equal scores the earlier copy comes first, and for one copy the
  // earlier original.
  return copies
    .flatMap(({ row, index }) => {
      const fields = canonicalFields(row);
      return originals
        .filter(({ name, type }) => name === row['name'] && type === row[typeField])
        .map((entry) => ({ index, entry, score: equalFieldCount(fields, entry.fields) }));
    })
    .sort((a, b) => b.score - a.score);
}

function canonicalFields(row: JsonRecord): ReadonlyMap<string, string> {
  return new Map(Object.entries(row).map(([name, value]) => [name, canonicalStoredJson(value)]));
}

/**
 * Counts members with the same name and the same canonical text. Two rows that agree in id and
 * name but differ in balance score 2, and a member that one side lacks adds nothing.
 */
function equalFieldCount(
  fields: ReadonlyMap<string, string>,
  others: ReadonlyMap<string, string>,
): number {
  return [...fields].filter(([name, text]) => others.get(name) === text).length;
}

function correspondenceKeyOf(collection: Collection, row: unknown): string | null {
  if (!isPlainRecord(row) || typeof row['id'] !== 'string') return null;
  const channel = sharedIdRowChannel(collection, row);
  return channel === null ? null : sharedIdCorrespondenceKey(collection, row['id'], channel);
}

function sharedIdCorrespondenceKey(collection: Collection, id: string, channel: IdChannel): string {
  return JSON.stringify([collection, id, channel]);
}

function sharedIdRowChannel(collection: Collection, row: JsonRecord): IdChannel | null {
  const type = row[sharedIdTypeField(collection)];
  return collection === 'accounts' ? accountChannel(type) : policyChannel(type);
}

function sharedIdTypeField(collection: Collection): 'type' | 'kind' {
  return collection === 'accounts' ? 'type' : 'kind';
}

function suffixOf(channel: IdChannel): Suffix {
  return channel === 'property' || channel === 'debt' ? channel : 'policy';
}

/**
 * Returns the same list if there is nothing to rename. Otherwise the list is new, but rows that
 * keep their id remain the same objects.
 */
function withNewIds(
  list: readonly unknown[],
  newIds: ReadonlyMap<number, string>,
): readonly unknown[] {
  if (newIds.size === 0) return list;
  return list.map((row, index) => {
    const id = newIds.get(index);
    return id !== undefined && isPlainRecord(row) ? { ...row, id } : row;
  });
}
