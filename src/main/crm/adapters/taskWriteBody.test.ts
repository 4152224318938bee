import { expect, test } from 'vitest';
import type { ConnectorField } from '#window-bridge/connectorFields.ts';
import { taskWriteBody } from './taskWriteBody.ts';

const names = { title: 'name', complete: 'done', dueDate: 'due', description: 'text' };

type Values = Partial<Record<ConnectorField, unknown>>;

test.each<[string, 'create' | 'patch', Values, object]>([
  [
    'a new task is whole, whatever is known of it',
    'create',
    { 'task.title': '' },
    { name: 'Corvanta task', done: false, due: null, text: '[m]', contact: 7 },
  ],
  [
    'an update leaves the marker where it stands',
    'patch',
    { 'task.status': 'dismissed' },
    { done: true, contact: 7 },
  ],
  [
    'an update with an action reference has both',
    'patch',
    { 'task.action-reference': 'plan:p1', 'task.due-date': '2027-01-15T00:00:00Z' },
    { due: '2027-01-15', text: 'plan:p1 [m]', contact: 7 },
  ],
])('%s', (_, mode, values, body) => {
  const changes = Object.entries(values).map(([field, value]) => ({
    idempotencyKey: field,
    field: field as ConnectorField,
    localRecordId: 'item-1',
    localRevision: 1,
    value,
    asOfIso: '2026-12-01T10:00:00.000Z',
  }));
  expect(taskWriteBody(changes, '[m]', mode, names, { contact: 7 })).toEqual(body);
});
