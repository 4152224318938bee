import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { exampleOf } from '../examples/testing/exampleOf.ts';
import { MAX_BACKUP_JSON_CHARS, parseV2Backup, serializeV2Backup } from './planBackup.ts';
import { serializeSinglePlan } from './planFile.ts';

const ann = createEmptyPlan({ name: 'Ann' });
const backup = (changes: object) =>
  JSON.stringify({ ...JSON.parse(serializeV2Backup([ann])), ...changes });

test('gives back the plans that were written, with what their scenarios change', () => {
  const plans = [ann, exampleOf('guardrails-flex-goals')];
  expect(parseV2Backup(serializeV2Backup(plans))).toEqual({
    ok: true,
    plans,
    warnings: [],
    repairs: [],
  });
});

test('leaves out only the plans that cannot be read', () => {
  const newer = { ...ann, schemaVersion: 8 };
  const old = { ...ann, accounts: [{ ...ira, ownerPersonId: null }] };
  const parse = parseV2Backup(backup({ kind: 'selvane.v2.backup', plans: [ann, newer, old] }));
  expect(parse).toMatchObject({
    ok: true,
    plans: [{ name: 'Ann' }, { name: 'Ann' }],
    warnings: ['plan 2: skipped (newer_than_app)'],
    repairs: [{ repairs: [{ kind: 'accountOwnerBackFilled' }] }],
  });
});

const ira = {
  id: 'ira',
  name: 'IRA',
  type: 'traditional',
  kind: 'ira',
  balance: 1,
  annualContribution: 0,
  annualReturnPct: null,
};

test.each([
  ['not_json', '{'],
  ['wrong_kind', '[]'],
  ['wrong_kind', serializeSinglePlan(ann, 2026)],
  ['wrong_kind', backup({ plans: undefined })],
  ['unsupported_version', backup({ backupVersion: '1' })],
  ['no_valid_plans', backup({ plans: [] })],
  ['not_json', ' '.repeat(MAX_BACKUP_JSON_CHARS)],
  ['too_large', ' '.repeat(MAX_BACKUP_JSON_CHARS + 1)],
])('refuses %s', (reason, text) => {
  expect(parseV2Backup(text)).toEqual({ ok: false, reason });
});
