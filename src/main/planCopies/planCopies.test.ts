/*
 * Runs the store of plan copies against a real temporary folder, new for each test. Copies are
 * written through one `PlanCopies` and read back through it or through a second one on the same
 * folder, which can know only what is on the disk.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { PlanSummary } from '#window-bridge/planCopiesApi.ts';
import { PlanCopies } from './planCopies.ts';

let folder: string;
let copies: PlanCopies;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'plan-copies-'));
  copies = new PlanCopies(folder);
});
afterEach(() => rmSync(folder, { recursive: true }));

const summary = (id: string, name = id): PlanSummary => ({
  id,
  name,
  updatedAtIso: '2026-01-01T00:00:00.000Z',
  origin: 'user',
});
/**
 * Throws while no copy has been kept, because the first write creates the folder. `list` answers
 * with an empty list then.
 */
const files = () => readdirSync(join(folder, 'plan-copies'));

test('keeps a plan as it was stored, and its draft until the next valid version', () => {
  // A file has one line each for summary, plan and draft, so the line break in `note` must not
  // split the plan. Plain JSON would also lose the `undefined` here and turn the `NaN` of the
  // draft into null.
  const plan = { id: 'ann', scenarios: [{ patch: { name: undefined } }], note: 'two\nlines' };
  copies.keepPlan(summary('ann'), plan);
  copies.keepDraft(summary('ann', 'Anna'), { id: 'ann', balance: Number.NaN });
  expect(new PlanCopies(folder).read('ann')).toStrictEqual({
    summary: summary('ann', 'Anna'),
    plan,
    draft: { id: 'ann', balance: Number.NaN },
  });
  copies.keepPlan(summary('ann'), plan);
  expect(copies.read('ann')?.draft).toBeNull();
  // This has to fail, otherwise an edit would count as saved although nothing has stored it.
  expect(() => copies.keepDraft(summary('bob'), { id: 'bob' })).toThrow('no copy');
});

test('gives every id a file of its own, whatever its characters', () => {
  // As file names, `a` and `A` would collide on some systems, `../a` would land outside the
  // folder, and 300 characters are more than common file systems allow.
  const ids = ['a', 'A', '../a', 'a'.repeat(300)];
  for (const id of ids) copies.keepPlan(summary(id), { id });
  expect(new Set(copies.list().map(({ id }) => id))).toEqual(new Set(ids));
  expect(readdirSync(folder)).toEqual(['plan-copies']);
});

test('leaves out only the copy that was damaged, and leaves nothing of a removed one', () => {
  expect(copies.list()).toEqual([]);
  copies.keepPlan(summary('ann'), {});
  // File names are hashes, so Ann's file can be told only while it is the only one.
  const [annsFile = ''] = files();
  copies.keepPlan(summary('bob'), {});
  writeFileSync(join(folder, 'plan-copies', annsFile), '{"value":{"id":"an');
  expect(copies.list()).toEqual([summary('bob')]);
  expect(copies.read('ann')).toBeNull();

  // If the disk is full while a copy is being replaced, its temporary file stays.
  writeFileSync(join(folder, 'plan-copies', `${annsFile}.tmp`), 'half of a plan');
  copies.remove('ann');
  copies.remove('bob');
  expect(files()).toEqual([]);
});
