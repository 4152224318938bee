import { isCivilIsoDate } from '#engine/params/civilDates.ts';
import type { ConnectorField } from '#window-bridge/connectorFields.ts';
import type { ExportChange } from './adapterContract.ts';

/** The CRM's names for the members of a task. */
export type TaskFieldNames = Readonly<
  Record<'title' | 'complete' | 'dueDate' | 'description', string>
>;

const DEFAULT_TITLE = 'Corvanta task';

/**
 * Builds the request body for a task. Besides `link`, an update contains only the fields in
 * `groupChanges`. Without an action reference among them, it leaves out the description, so that
 * the marker there stays.
 */
export function taskWriteBody(
  groupChanges: readonly ExportChange[],
  marker: string,
  mode: 'create' | 'patch',
  names: TaskFieldNames,
  link: object,
  createExtras: object = {},
): Record<string, unknown> {
  const values = new Map<ConnectorField, unknown>(
    groupChanges.map(({ field, value }) => [field, value]),
  );
  const isNew = mode === 'create';
  const isSent = (field: ConnectorField) => isNew || values.has(field);
  const reference = values.get('task.action-reference');
  return {
    ...(isSent('task.title') && { [names.title]: titleOf(values.get('task.title')) }),
    ...(isSent('task.status') && { [names.complete]: isComplete(values.get('task.status')) }),
    ...(isSent('task.due-date') && { [names.dueDate]: dueDateOnly(values.get('task.due-date')) }),
    ...(isSent('task.action-reference') && {
      [names.description]: `${typeof reference === 'string' ? reference : ''} ${marker}`.trim(),
    }),
    ...(isNew && createExtras),
    ...link,
  };
}

/** Replaces the empty title of a finding that cannot be read, because a CRM may refuse it. */
function titleOf(value: unknown): string {
  return typeof value === 'string' && value.trim() ? value : DEFAULT_TITLE;
}

function isComplete(queueStatus: unknown): boolean {
  return queueStatus === 'resolved' || queueStatus === 'dismissed';
}

/** Keeps only the day, without a time. Null if the value is not a date. */
function dueDateOnly(value: unknown): string | null {
  const day = typeof value === 'string' ? value.slice(0, 10) : '';
  return isCivilIsoDate(day) ? day : null;
}
