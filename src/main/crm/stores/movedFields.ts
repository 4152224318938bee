import {
  CONNECTOR_FIELD_GROUP,
  type ConnectorField,
  type ConnectorFieldGroup,
} from '#window-bridge/connectorFields.ts';
import type { FieldsMoved, GroupHealth } from '#window-bridge/connectorHealth.ts';
import { allGroups } from './healthHistoryDocument.ts';

/** A value that a run has imported or exported, and how recent it is. */
export interface MovedValue {
  readonly field: ConnectorField;
  readonly asOfIso: string | null;
}

export function countFieldsMoved(values: readonly MovedValue[]): FieldsMoved[] {
  const byField = Map.groupBy(values, ({ field }) => field);
  return Array.from(byField, ([field, moved]) => ({
    group: CONNECTOR_FIELD_GROUP[field],
    field,
    count: moved.length,
  }));
}

/** What a run reports about each group. A group from which nothing moved is `unknown`. */
export function groupsFromMoved(values: readonly MovedValue[], isPartial: boolean): GroupHealth[] {
  const state = isPartial ? 'partial' : 'current';
  return allGroups(
    Array.from(latestAsOfByGroup(values), ([group, asOfIso]) => ({ group, state, asOfIso })),
  );
}

export function latestAsOfByGroup(
  values: readonly MovedValue[],
): Map<ConnectorFieldGroup, string | null> {
  const latest = new Map<ConnectorFieldGroup, string | null>();
  for (const { field, asOfIso } of values) {
    const group = CONNECTOR_FIELD_GROUP[field];
    const known = latest.get(group);
    const isNewer = asOfIso !== null && (!known || Date.parse(asOfIso) > Date.parse(known));
    if (known === undefined || isNewer) latest.set(group, asOfIso);
  }
  return latest;
}
