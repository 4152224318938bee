import { expect, test } from 'vitest';
import type { ImportReviewLine } from '#engine/imports/importReview.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { blankRequiredCount, firmChecklistRows } from './firmTemplateChecklist.ts';
import { buildCandidates, firmDefaultCandidates } from './intakeCandidates.ts';

const line = (different: Partial<ImportReviewLine>): ImportReviewLine => ({
  status: 'mapped',
  source: 'Savings',
  detail: 'Read.',
  ...different,
});

test('a line is to be decided on where the draft holds what it placed', () => {
  const locator = { kind: 'csvRow', row: 4 } as const;
  const { candidates, notes } = buildCandidates(
    [
      line({ target: 'accounts[0]', locator }),
      line({ target: 'accounts[99]', locator, confidence: 'exact' }),
      line({ status: 'skipped', target: 'accounts[1]' }),
      line({ target: 'household.people' }),
      line({}),
      line({ status: 'defaulted', target: 'household.state' }),
    ],
    samplePlan(),
  );
  const decided = { label: 'Savings', detail: 'Read.', decision: { state: 'pending' } };
  const savings = samplePlan().accounts[0];
  expect(candidates).toEqual([
    {
      ...decided,
      id: 'cand-0',
      target: 'accounts[0]',
      locator,
      confidence: 'exact',
      normalizedValue: savings,
    },
    {
      ...decided,
      id: 'cand-1',
      target: 'household.state',
      locator: { kind: 'none', note: 'Savings' },
      confidence: 'assumed',
      normalizedValue: 'KY',
    },
  ]);
  const said = { label: 'Savings', detail: 'Read.' };
  expect(notes).toEqual([{ ...said, locator, confidence: 'exact' }, said, said, said]);
});

const TEMPLATE = {
  id: 'template',
  name: 'Full planning',
  serviceModel: '',
  fields: [
    { id: 'state', label: 'State', role: 'household', key: 'state', requirement: 'required' },
    {
      id: 'age',
      label: 'Retires at',
      role: 'primary',
      key: 'retirementAge',
      requirement: 'required',
      defaultValue: '67',
    },
    { id: 'sex', label: 'Sex', role: 'spouse', key: 'sex', requirement: 'required' },
    {
      id: 'dob',
      label: 'Born',
      role: 'spouse',
      key: 'dob',
      requirement: 'optional',
      defaultValue: '1970-01-01',
    },
    {
      id: 'colour',
      label: 'Colour',
      role: 'household',
      key: 'colour',
      requirement: 'required',
      defaultValue: 'red',
    },
  ],
} as const;

test("the firm's defaults are proposed where the draft has such a field", () => {
  const { household } = samplePlan();
  const single = {
    ...samplePlan(),
    household: { ...household, people: household.people.slice(0, 1) },
  };
  expect(firmDefaultCandidates(single, TEMPLATE)).toEqual([
    {
      id: 'firm-0',
      target: 'household.people[0].retirementAge',
      label: 'Retires at (firm default)',
      detail:
        "Your firm's template proposes '67'. The draft holds the value shown in this row; applying the proposal replaces it.",
      locator: { kind: 'none', note: 'Firm template default (Full planning)' },
      confidence: 'assumed',
      normalizedValue: 65,
      decision: { state: 'pending' },
      firmDefault: { value: '67' },
    },
  ]);
});

test('a template is answered by what the source states, not by what was assumed', () => {
  const draft = samplePlan();
  const sources = (confidence: 'exact' | 'assumed') =>
    buildCandidates([line({ target: 'household.state', confidence })], draft).candidates;
  const coverages = (confidence: 'exact' | 'assumed') =>
    firmChecklistRows(
      TEMPLATE,
      [...sources(confidence), ...firmDefaultCandidates(draft, TEMPLATE)],
      draft,
    );
  expect(coverages('exact').map(({ coverage }) => coverage)).toEqual([
    'answered',
    'proposed-by-firm',
    'answered',
    'answered',
    'not-applicable',
  ]);
  expect(blankRequiredCount(coverages('exact'))).toBe(0);
  expect(coverages('assumed')[0]?.coverage).toBe('blank');
  expect(blankRequiredCount(coverages('assumed'))).toBe(1);
});
