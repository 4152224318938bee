/*
 * Runs the template store against a test library, from creating and updating to deleting. The
 * catalog gets one deprecated detector added, so that a template can be tried with it. The cases
 * lean on revisions: a successful change raises the revision by one, a refused one leaves it as it
 * was.
 */
import { expect, test } from 'vitest';
import { setMeta } from '../../../sealedDatabase/libraryMeta.ts';
import { ANN, made } from '../../testing/adoptedRun.ts';
import { testLibrary } from '../../testing/testLibrary.ts';
import { getAnnualReviewDetectorCatalog } from './annualReviewDetectors.ts';

const detectors = [
  ...getAnnualReviewDetectorCatalog(),
  { id: 'old', version: 1, category: 'longevity', deprecated: { reason: 'Replaced' } },
];
const MAKING = { actor: ANN, detectors };
const refused = (reason: string) => ({ ok: false, reason });

const text = { instructions: '', requirement: 'required' };
const manual = { ...text, kind: 'manual', label: 'Will' };
const detector = { ...text, kind: 'detector', label: 'Surcharge', detectorId: 'irmaa-tier-edge' };
const TEMPLATE = { name: ' Annual ', description: '', checks: [detector, manual] };

// Versions and categories are not part of the input; they come from the catalog.
test('a template pins its detectors, and stands under a name of its own', () => {
  const library = testLibrary();
  const create = (changes: object) =>
    library.createFirmAnnualReviewTemplate({ ...TEMPLATE, ...changes }, MAKING);
  expect(made(create({}))).toMatchObject({
    name: 'Annual',
    revision: 1,
    createdBy: ANN,
    checks: [{ detectorVersion: 1, category: 'tax-brackets' }, { kind: 'manual' }],
  });
  // With a detector check before them, these 63 make 64 checks, which still pass below; one manual
  // check more makes 65, which is refused.
  const many = Array.from({ length: 63 }, () => manual);
  for (const unfit of [
    { name: 'ANNUAL' },
    { name: 'a'.repeat(121) },
    { name: 'b', checks: [manual] },
    { name: 'b', checks: [{ ...detector, requirement: 'optional' }] },
    { name: 'b', checks: [detector, detector] },
    { name: 'b', checks: [detector, { ...detector, detectorId: 'old' }] },
    { name: 'b', checks: [detector, { ...detector, detectorId: 'unknown' }] },
    { name: 'b', checks: [detector, manual, ...many] },
    { name: 'b', owner: 'Ann' },
  ]) {
    expect(create(unfit)).toEqual(refused('invalid_input'));
  }
  // Names conflict regardless of case, as 'ANNUAL' showed, but an accent makes a different name.
  expect(create({ name: 'Ánnual' }).ok).toBe(true);
  expect(made(create({ name: 'c', checks: [detector, { ...manual, id: '' }] }))).toMatchObject({
    checks: [{}, { id: expect.stringMatching(/./) }],
  });
  // The name 'b' is still free, because the refused attempts above stored nothing.
  expect(create({ name: 'b', checks: [detector, ...many] }).ok).toBe(true);
});

test('a check that moved keeps its id, and a new one in its place gets another', () => {
  const library = testLibrary();
  const created = made(library.createFirmAnnualReviewTemplate(TEMPLATE, MAKING));
  const [first, will] = created.checks.map(({ id }) => id);
  const update = (expectedRevision: number, checks: readonly object[]) =>
    library.updateFirmAnnualReviewTemplate(
      created.id,
      { ...TEMPLATE, checks, expectedRevision },
      MAKING,
    );
  const moved = { ...manual, id: will };
  expect(update(2, [detector])).toEqual(refused('revision_conflict'));
  // The check in second place has no id and would inherit that of the will, but `moved` claims it
  // from third place. So the second check gets a new id, while the first inherits its own.
  const next = made(update(1, [detector, manual, moved]));
  expect(next.checks.map(({ id }) => id)).toEqual([first, expect.any(String), will]);
  expect(next.checks[1]?.id).not.toBe(will);
  // Two checks with the same id are refused, and the revision stays at 2 for the deletion below.
  expect(update(2, [detector, moved, moved])).toEqual(refused('invalid_input'));
  const seen = { expectedRevision: 2 };
  expect(library.deleteFirmAnnualReviewTemplate(created.id, seen).ok).toBe(true);
  expect(library.deleteFirmAnnualReviewTemplate(created.id, seen)).toEqual(refused('not_found'));
});

test('a damaged list is never written over', () => {
  const library = testLibrary();
  // These bytes are no readable list. Creating has to fail just as listing does, since adding to
  // an empty list instead would destroy what is stored.
  setMeta(library, 'firm_annual_review_templates', Buffer.from('damaged'));
  expect(library.listFirmAnnualReviewTemplates()).toEqual(refused('corrupted'));
  expect(library.createFirmAnnualReviewTemplate(TEMPLATE, MAKING)).toEqual(refused('corrupted'));
});
