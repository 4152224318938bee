import { expect, test } from 'vitest';
import type {
  AnnualReviewDetector,
  AnnualReviewTemplate,
} from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import { formatKestrixCivilDate } from './formatKestrixCivilDate.ts';
import {
  checkOfDetector,
  checkOfKind,
  checksForSave,
  draftOf,
  type EditableCheck,
  firstAnnualTemplateProblem,
  newDraft,
  newManualCheck,
  nextDetectorCheck,
  type TemplateDraft,
  willRepin,
} from './templateDrafts.ts';

const CATALOG: readonly AnnualReviewDetector[] = [
  { id: 'old', version: 1, category: 'a', deprecated: { reason: 'Replaced' } },
  { id: 'gap', version: 2, category: 'a' },
  { id: 'tier', version: 1, category: 'b' },
];
const detector = nextDetectorCheck(CATALOG, []) as EditableCheck;
const manual: EditableCheck = { ...newManualCheck(), label: 'Will' };

test.each<[string | null, Partial<TemplateDraft>]>([
  [null, {}],
  [null, { name: ` ${'a'.repeat(120)} ` }],
  [null, { name: 'Révision' }],
  [null, { checks: [detector, ...Array<EditableCheck>(63).fill(manual)] }],
  ['Every annual-review template needs a name.', { name: '  ' }],
  ['120 characters', { name: 'a'.repeat(121) }],
  ['already uses this name', { name: 'REVISION' }],
  ['2,000 characters', { description: 'a'.repeat(2_001) }],
  ['add at least one check.', { checks: [] }],
  ['at most 64 checks', { checks: [detector, ...Array<EditableCheck>(64).fill(manual)] }],
  ['every check needs a label', { checks: [detector, newManualCheck()] }],
  ['only once', { checks: [detector, checkOfKind(manual, 'detector', CATALOG)] }],
  ['“old” is deprecated', { checks: [{ ...detector, detectorId: 'old' } as EditableCheck] }],
  ['“new” is not in', { checks: [{ ...detector, detectorId: 'new' } as EditableCheck] }],
  ['at least one detector check', { checks: [manual] }],
  ['must be required', { checks: [{ ...detector, requirement: 'optional' }] }],
])('%s', (problem, changes) => {
  const draft = { ...newDraft(CATALOG), name: 'Annual', ...changes };
  const context = { siblingNames: ['Revision '], catalog: CATALOG };
  const found = firstAnnualTemplateProblem(draft, context);
  if (problem === null) expect(found).toBeNull();
  else expect(found).toContain(problem);
});

test('a stored template tells when its detectors have changed, and keeps the ids of manual checks', () => {
  const texts = { instructions: '', requirement: 'required' } as const;
  const persisted = {
    name: 'Annual',
    description: '',
    checks: [
      {
        ...texts,
        ...{ id: 'a', kind: 'detector', label: 'Gap', detectorId: 'gap' },
        ...{ detectorVersion: 1, category: 'a' },
      },
      { ...texts, id: 'b', kind: 'manual', label: 'Will' },
    ],
  } as unknown as AnnualReviewTemplate;
  const draft = draftOf(persisted);
  expect(willRepin(draft, CATALOG)).toBe(true);
  expect(willRepin({ ...draft, checks: draft.checks.slice(1) }, CATALOG)).toBe(false);
  expect(checksForSave(draft.checks)).toEqual([
    { ...texts, kind: 'detector', label: 'Gap', detectorId: 'gap' },
    { ...texts, kind: 'manual', id: 'b', label: 'Will' },
  ]);
});

test('a day is the same in every time zone, and a day that never was is none', () => {
  const day = new Date(2024, 2, 1).toLocaleDateString(undefined, { dateStyle: 'medium' });
  expect(formatKestrixCivilDate('2024-03-01')).toBe(day);
  expect(formatKestrixCivilDate('2024-02-30', 'never')).toBe('never');
  expect(formatKestrixCivilDate('')).toBe('—');
});

test('a label that nobody has written names the detector that is chosen', () => {
  const check = { ...detector, kind: 'detector', detectorId: 'gap' } as const;
  expect(checkOfDetector(check, 'tier')).toMatchObject({ detectorId: 'tier', label: 'tier' });
  expect(checkOfDetector({ ...check, label: 'Bracket' }, 'tier').label).toBe('Bracket');
});
