import { expect, test } from 'vitest';
import type { StagedChange } from '#window-bridge/integrationsApi.ts';
import { crmRecordsOf, familyNameIn, formatStagedValue, recordsWith } from './crmRecords.ts';

const staged = (
  providerId: string,
  name: string | null,
  change: Partial<StagedChange> = {},
): StagedChange => ({
  stagedDigest: `${providerId} ${name}`,
  field: 'contact.external-id',
  group: 'household-contact-identifiers',
  providerEntityType: 'client',
  providerId,
  name,
  normalizedValue: providerId,
  asOfIso: '2026-12-01T10:00:00.000Z',
  decisionState: 'pending',
  ...change,
});

test('shows a record once, however often it was staged, with the newest name of its rows', () => {
  const household = { field: 'household.external-id', decisionState: 'accepted' } as const;
  const records = crmRecordsOf({
    contactLinks: [{ linkId: 'link', providerId: '2' }],
    staged: [
      staged('1', 'Callahan household', household),
      staged('1', null),
      staged('2', 'Callahan, Pat', { decisionState: 'accepted' }),
      staged('1', 'Novak, Maureen'),
      staged('1', 'Callahan, Maureen'),
      staged('3', null, { decisionState: 'rejected' }),
    ],
  });
  expect(
    records.map(({ kind, name, isLinked, pending }) => [kind, name, isLinked, pending.length]),
  ).toEqual([
    ['Household', 'Callahan household', true, 0],
    ['Person', 'Callahan, Maureen', false, 3],
    ['Person', 'Callahan, Pat', true, 0],
    ['Person', '3', false, 0],
  ]);
});

test('finds a record by the words of its name, or by its id', () => {
  const records = crmRecordsOf({
    contactLinks: [],
    staged: [staged('61120344', 'Ávila, Inés'), staged('48213907', 'Callahan, Inés')],
  });
  const found = (text: string) => recordsWith(text, records).map(({ providerId }) => providerId);
  expect(found('ines avi')).toEqual(['61120344']);
  expect(found('4821')).toEqual(['48213907']);
  expect(found('')).toHaveLength(2);
});

test.each([
  ['Callahan, Maureen and Pat', 'Callahan'],
  ['Maureen and Pat Callahan', 'Callahan'],
  ['The Callahan Household', 'Callahan'],
  ['Callahan', 'Callahan'],
  ['', ''],
])('the family name in “%s” is “%s”', (clientName, familyName) => {
  expect(familyNameIn(clientName)).toBe(familyName);
});

test('writes a staged value out, whatever it is', () => {
  const values = ['text', null, undefined, { id: 1 }, 0, 1n];
  expect(values.map(formatStagedValue)).toEqual(['text', '—', '—', '{"id":1}', '0', '—']);
});
