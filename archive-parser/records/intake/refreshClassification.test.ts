import { expect, test } from 'vitest';
import type { ImportReviewLine } from '#engine/imports/importReview.ts';
import type { IncomeStream, Plan } from '#engine/model/plan.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { classifyIntakeRefresh, defaultIntakeRefreshSelection } from './refreshClassification.ts';
import { buildIntakeRefreshDelta } from './refreshDelta.ts';
import { normalizeUnicodeText } from './refreshTargets.ts';

const wages = (id: string, personId: string, annualGross = 90_000): IncomeStream => ({
  type: 'wages',
  id,
  personId,
  annualGross,
  endAge: null,
  realGrowthPct: 0,
});
const recurring = (id: string, label: string, annualAmount = 12_000): IncomeStream => ({
  type: 'recurring',
  id,
  label,
  annualAmount,
  startYear: null,
  endYear: null,
  inflationAdjusted: true,
  taxTreatment: 'ordinary',
});
const oneTime = (id: string, label: string, year: number): IncomeStream => ({
  type: 'oneTime',
  id,
  label,
  year,
  inflationAdjusted: false,
  amount: 5_000,
  taxTreatment: 'none',
});

/** Ann and Ben with these incomes. */
const planOf = (...incomes: IncomeStream[]): Plan => ({ ...samplePlan(), incomes });

/** A plan of the same two people from another program, which gives them other ids. */
function draftOf(...incomes: IncomeStream[]): Plan {
  const plan = planOf(...incomes);
  const [ann, ben] = plan.household.people;
  if (!ann || !ben) throw new Error('the sample has two people');
  const people = [
    { ...ann, id: 'first' },
    { ...ben, id: 'second' },
  ];
  return { ...plan, household: { ...plan.household, people } };
}

const line = (target: string, different: Partial<ImportReviewLine> = {}): ImportReviewLine => ({
  status: 'mapped',
  source: 'Source',
  detail: 'Read.',
  target,
  ...different,
});

const BIRTHS = [line('household.people[0].dob'), line('household.people[1].dob')];

/** Returns how each new amount was matched, except the household's recent income. */
function matches(current: Plan, draft: Plan, review: readonly ImportReviewLine[]) {
  const { candidates, staleTargetPaths } = classifyIntakeRefresh(current, draft, review);
  const facts = candidates
    .slice(0, -1)
    .map(({ reason, targetPath, alternativeTargetPaths }) =>
      reason ? [reason, ...alternativeTargetPaths] : targetPath,
    );
  return { facts, staleTargetPaths };
}

test.each<[string, readonly ImportReviewLine[], IncomeStream[], unknown]>([
  [
    'a proven earner',
    [line('incomes[0]'), ...BIRTHS],
    [wages('w', 'ben')],
    'incomes[0].annualGross',
  ],
  ['nobody who vouches', BIRTHS, [wages('w', 'ben')], ['missing_provenance']],
  [
    'a line on the amount alone',
    [line('incomes[0].annualGross'), ...BIRTHS],
    [wages('w', 'ben')],
    ['missing_provenance'],
  ],
  [
    'two lines',
    [line('incomes[0]'), line('incomes[0]'), ...BIRTHS],
    [wages('w', 'ben')],
    ['ambiguous_provenance'],
  ],
  [
    'wages of a couple that were placed on one of them',
    [line('incomes[0]', { status: 'defaulted' }), ...BIRTHS],
    [wages('w', 'ben')],
    ['unreviewed_assumption'],
  ],
  [
    'an earner without a date of birth',
    [line('incomes[0]')],
    [wages('w', 'ben')],
    ['person_not_proven'],
  ],
  [
    'an assumed date of birth',
    [line('incomes[0]'), line('household.people[1].dob', { status: 'defaulted' })],
    [wages('w', 'ben')],
    ['person_not_proven'],
  ],
  [
    'wages of the other one only',
    [line('incomes[0]'), ...BIRTHS],
    [wages('w', 'ann')],
    ['no_target'],
  ],
  [
    'two jobs in the saved plan',
    [line('incomes[0]'), ...BIRTHS],
    [wages('w', 'ben'), wages('v', 'ben')],
    ['ambiguous_target', 'incomes[0].annualGross', 'incomes[1].annualGross'],
  ],
])("Ben's wages, with %s", (_, review, saved, fact) => {
  expect(matches(planOf(...saved), draftOf(wages('x', 'second')), review).facts).toEqual([fact]);
});

test('incomes are the same where their labels read alike, and their years', () => {
  const saved = planOf(
    recurring('rent', 'Rent: Elm Street'),
    recurring('fees', 'Fees'),
    recurring('more fees', 'fees'),
    oneTime('gift', 'Gift', 2027),
    oneTime('later gift', 'Gift', 2028),
    recurring('royalties', 'Royalties'),
  );
  const draft = draftOf(
    oneTime('a', 'GIFT', 2028),
    recurring('b', 'rent – elm street'),
    recurring('c', 'Fees'),
    recurring('d', 'Royalties'),
    recurring('e', 'Royalties'),
    recurring('f', 'Boat'),
    recurring('g', '—'),
  );
  const review = draft.incomes.map((_, index) => line(`incomes[${index}]`));
  expect(matches(saved, draft, review)).toEqual({
    facts: [
      'incomes[0].annualAmount',
      ['ambiguous_target', 'incomes[1].annualAmount', 'incomes[2].annualAmount'],
      ['ambiguous_source', 'incomes[5].annualAmount'],
      ['ambiguous_source', 'incomes[5].annualAmount'],
      ['no_target'],
      ['no_target'],
      'incomes[4].amount',
    ],
    staleTargetPaths: [
      'incomes[1].annualAmount',
      'incomes[2].annualAmount',
      'incomes[5].annualAmount',
    ],
  });
});

test("the household's recent income is always asked about, and what no refresh takes is told", () => {
  const draft = draftOf(wages('x', 'first'));
  const { candidates, excluded } = classifyIntakeRefresh(planOf(), draft, [
    line('assumptions.recentAnnualMagi', { confidence: 'derived' }),
    line('incomes[0].annualGross'),
    line('accounts[0]'),
    line('incomes[1]'),
    { status: 'mapped', source: 'Filing', detail: 'Read.' },
    line('accounts[1]', { status: 'skipped' }),
  ]);
  expect(candidates.at(-1)).toMatchObject({
    match: 'exact',
    targetPath: 'assumptions.recentAnnualMagi',
  });
  expect(excluded.map(({ sourcePath }) => sourcePath)).toEqual([
    'accounts[0]',
    'incomes[1]',
    undefined,
  ]);
  const silent = classifyIntakeRefresh(planOf(), draft, []);
  expect(silent.candidates.at(-1)).toMatchObject({ reason: 'missing_provenance' });
});

test('what is protected is neither chosen nor written', () => {
  const saved = planOf(recurring('rent', 'Rent', 1), recurring('fees', 'Fees', 2));
  const draft = draftOf(recurring('a', 'Rent', 10), recurring('b', 'Fees', 20));
  const review = [line('incomes[0]'), line('incomes[1]')];
  const classification = classifyIntakeRefresh(saved, draft, review, {
    protectedTargets: ['incomes[0]'],
  });
  expect([...defaultIntakeRefreshSelection(classification)]).toEqual([
    [1, 'incomes[1].annualAmount'],
  ]);
  const both = new Map([
    [0, 'incomes[0].annualAmount'],
    [1, 'incomes[1].annualAmount'],
  ]);
  const delta = buildIntakeRefreshDelta(saved, classification, both);
  expect(delta.changes).toMatchObject([{ path: 'incomes[1].annualAmount', before: 2, after: 20 }]);
  expect(delta.review.map(({ detail }) => detail)).toEqual([
    'This fact is protected, so intake refresh left it unchanged.',
    'Refreshed incomes[1].annualAmount from $2 to $20.',
  ]);
});

test('two facts for one amount change nothing at all', () => {
  const saved = planOf(recurring('rent', 'Rent'), recurring('fees', 'Fees'));
  const draft = draftOf(recurring('a', 'Rent'), recurring('b', 'Boat'), recurring('c', 'Fees'));
  const review = [line('incomes[0]'), line('incomes[1]'), line('incomes[2]')];
  const classification = classifyIntakeRefresh(saved, draft, review);
  const selection = new Map([
    [0, 'incomes[0].annualAmount'],
    [1, 'incomes[0].annualAmount'],
    [2, 'incomes[1].annualAmount'],
  ]);
  const delta = buildIntakeRefreshDelta(saved, classification, selection);
  expect(delta.changes).toEqual([]);
  expect(delta.duplicateGroups).toEqual([
    { targetPath: 'incomes[0].annualAmount', sourceIndexes: [0, 1] },
  ]);
  const [first, second, third] = delta.review.map(({ detail }) => detail);
  expect(first).toBe(second);
  expect(first).toContain('More than one incoming fact');
  expect(third).toContain('Another selected field');
});

test.each([
  ['Rental  (Elm St.)', 'rental elm st'],
  ['ＲＥＮＴＡＬ elm-st', 'rental elm st'],
  // A combining mark belongs to the letter before it. After a blank, it is dropped.
  ['q\u0323 \u0323a', 'q\u0323 a'],
  ['—', ''],
])('%j folds to %j', (text, folded) => {
  expect(normalizeUnicodeText(text)).toBe(folded);
});
