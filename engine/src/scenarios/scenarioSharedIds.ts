import { isPlainRecord } from '../foundation/jsonValues.ts';
import {
  accountChannel,
  type IdChannel,
  policyChannel,
  type SharedIdGroup,
  type SharedIdRow,
  sharedIdGroups,
} from '../model/sharedIds.ts';

/**
 * Finds the accounts and policies that would overwrite each other's yearly figures, because they
 * share an id. The plan need not have been parsed.
 */
export function sharedIdGroupsOf(document: unknown): SharedIdGroup[] {
  const { accounts, insurance } = isPlainRecord(document) ? document : {};
  return sharedIdGroups(
    rawSharedIdRows(accounts, ({ type }) => accountChannel(type)),
    rawSharedIdRows(insurance, ({ kind }) => policyChannel(kind)),
  );
}

/** One row for each element, so that a row's place in the result is its place in the list. */
export function rawSharedIdRows(
  list: unknown,
  channelOf: (row: Record<string, unknown>) => IdChannel | null,
): SharedIdRow[] {
  if (!Array.isArray(list)) return [];
  return list.map((row: unknown) =>
    isPlainRecord(row) && typeof row['id'] === 'string'
      ? { id: row['id'], channel: channelOf(row) }
      : { id: '', channel: null },
  );
}

/**
 * Marks the issues about shared ids that the scenario introduces. Ids that the plan itself shares
 * already are not marked.
 */
export function markScenarioSharedIds(
  plan: unknown,
  result: unknown,
  issues: readonly string[],
): string[] {
  const known = new Set(sharedIdGroupsOf(plan).map(groupKey));
  const beginnings = sharedIdGroupsOf(result)
    .filter((group) => !known.has(groupKey(group)))
    .flatMap(({ members }) => members)
    .map(({ collection, index }) => `${collection}.${index}.id: `);
  return issues.map((issue) =>
    beginnings.some((beginning) => issue.startsWith(beginning))
      ? `${issue} (this scenario introduces the shared id)`
      : issue,
  );
}

function groupKey({ space, id }: SharedIdGroup): string {
  return `${space}:${id}`;
}
