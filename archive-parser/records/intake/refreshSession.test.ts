/*
 * Runs the refresh from end to end: a plan seeded from one year's tax inputs is stored as text,
 * prepared against the next year's plan, decided on, and turned back into text. `prepared` covers
 * the first half and `reviewed` the second, and the tests vary the inputs, decisions or binding
 * between them. Most expectations on the result compare whole strings or null, so a change in
 * member order, spacing or an unknown member would fail them.
 */
import { expect, test } from 'vitest';
import { EMPTY_1040, type TenFortyInputs } from '#engine/imports/form1040Inputs.ts';
import { seedPlanFromTenForty } from '#engine/imports/form1040Seed.ts';
import type { IntakeDecision } from '#engine/imports/importReview.ts';
import {
  buildReviewedIntakeRefreshPlan,
  type PreparedIntakeRefresh,
  prepareIntakeRefresh,
} from './refreshSession.ts';

/**
 * The saved plan comes from these inputs and the incoming one from `THIS_YEAR`. All four amounts
 * differ, so wages and income that got mixed up would show.
 */
const LAST_YEAR: TenFortyInputs = {
  ...EMPTY_1040,
  state: 'KY',
  primaryDob: '1970-03-02',
  wages: 90_000,
  agi: 91_000,
};
const THIS_YEAR: TenFortyInputs = { ...LAST_YEAR, wages: 95_000, agi: 97_500 };
/**
 * `as const` keeps the filing status a literal type; as a plain string it would not fit the
 * inputs.
 */
const JOINT = { filingStatus: 'marriedFilingJointly', spouseDob: '1971-04-05' } as const;

function draftOf(inputs: TenFortyInputs) {
  const draft = seedPlanFromTenForty(inputs);
  if (!draft.ok) throw new Error(draft.message);
  return draft;
}

/**
 * Returns a plan's text as an older version of the program stored it, with a member (`colour`) that
 * this version does not know.
 */
function storedTextOf(inputs: TenFortyInputs): string {
  // `scenarios` is taken out and put back last, so the unknown member stands in the middle of the
  // text and not at its end.
  const { scenarios, ...plan } = draftOf(inputs).plan;
  return JSON.stringify({ ...plan, schemaVersion: 5, colour: 'red', scenarios });
}

function prepared(lastYear = LAST_YEAR, thisYear = THIS_YEAR): PreparedIntakeRefresh {
  const text = storedTextOf(lastYear);
  const { plan, review } = draftOf(thisYear);
  // The id must be that of the stored text, because `prepareIntakeRefresh` returns null for any
  // other.
  const { id } = JSON.parse(text) as { id: string };
  const refresh = prepareIntakeRefresh(id, text, '2026-01-01', JSON.stringify(plan), review);
  if (!refresh) throw new Error('the refresh cannot be prepared');
  return refresh;
}

/** The plan's text after these decisions, in the order of the candidates. */
function reviewed({ binding, candidates }: PreparedIntakeRefresh, ...decisions: IntakeDecision[]) {
  // Candidates beyond the given decisions keep their own, which is pending after preparation. The
  // last test uses this to leave one undecided.
  const decided = candidates.map((candidate, index) => ({
    ...candidate,
    decision: decisions[index] ?? candidate.decision,
  }));
  // The session is stored as JSON until it is approved.
  return buildReviewedIntakeRefreshPlan(JSON.parse(JSON.stringify(binding)), decided);
}

const ACCEPTED = { state: 'accepted' } as const;
const REJECTED = { state: 'rejected' } as const;

test("a new return renews wages and income, and no other character of the plan's text", () => {
  const refresh = prepared();
  const { basePlanJson } = refresh.binding;
  expect(refresh.candidates).toMatchObject([
    {
      id: 'refresh-0',
      target: 'incomes[0].annualGross',
      normalizedValue: 95_000,
      refresh: {
        selectedTargetPath: 'incomes[0].annualGross',
        targetOptions: [{ path: 'incomes[0].annualGross', currentValue: 90_000 }],
      },
    },
    { id: 'refresh-1', target: 'assumptions.recentAnnualMagi', normalizedValue: 97_500 },
  ]);
  // `replace` changes the first match alone, so the rest must equal the stored text, including the
  // old `schemaVersion` and `colour`.
  expect(reviewed(refresh, ACCEPTED, ACCEPTED)).toBe(
    basePlanJson
      .replace('"annualGross":90000', '"annualGross":95000')
      .replace('"recentAnnualMagi":91000', '"recentAnnualMagi":97500'),
  );
  // The override is read despite its spaces, and the rejected income stays at 91000.
  expect(reviewed(refresh, { state: 'overridden', overrideValue: ' 93000 ' }, REJECTED)).toBe(
    basePlanJson.replace('"annualGross":90000', '"annualGross":93000'),
  );
});

test('where nothing changes, the plan keeps its stored text', () => {
  const refresh = prepared();
  const { basePlanJson } = refresh.binding;
  // With both rejected, the selection is empty and there are no changes to apply.
  expect(reviewed(refresh, REJECTED, REJECTED)).toBe(basePlanJson);
  // The indentation reveals whether the text was written anew, since `JSON.stringify(document)`
  // would lose it. Here both candidates are accepted, but each amount equals the saved one.
  const spaced = JSON.stringify(JSON.parse(basePlanJson), null, 2);
  const { plan, review } = draftOf(LAST_YEAR);
  const again = prepareIntakeRefresh(
    refresh.binding.targetPlanId,
    spaced,
    '2026-01-01',
    JSON.stringify(plan),
    review,
  );
  expect(again && reviewed(again, ACCEPTED, ACCEPTED)).toBe(spaced);
});

test('wages of a couple wait for somebody to say whose they are', () => {
  const refresh = prepared({ ...LAST_YEAR, ...JOINT }, { ...THIS_YEAR, ...JOINT });
  const [wages, magi] = refresh.candidates;
  // `target` is filled even though nothing is selected: it falls back to the first option.
  expect(wages).toMatchObject({ confidence: 'assumed', target: 'incomes[0].annualGross' });
  expect(wages?.refresh).not.toHaveProperty('selectedTargetPath');
  // Accepting is not enough. Without a `selectedTargetPath` the whole review gives null, although
  // the second candidate could be applied.
  expect(reviewed(refresh, ACCEPTED, ACCEPTED)).toBeNull();
  if (!wages?.refresh || !magi) throw new Error('both are to be decided on');
  const selectedTargetPath = 'incomes[0].annualGross';
  // Stands for somebody's pick. The path must be among the `targetOptions`, or the review gives
  // null.
  const chosen = { ...wages, refresh: { ...wages.refresh, selectedTargetPath } };
  const json = reviewed({ ...refresh, candidates: [chosen, magi] }, ACCEPTED, REJECTED);
  expect(json).toContain('"annualGross":95000');
});

test('a source without incomes leaves notes alone', () => {
  const text = storedTextOf(LAST_YEAR);
  const { id, ...draft } = JSON.parse(text) as { id: string; schemaVersion: number };
  const incoming = JSON.stringify({ ...draft, id, schemaVersion: 7 });
  // This review mentions no income, so the incoming amounts have no provenance.
  const review = [
    { status: 'mapped', source: 'Savings', detail: 'Read.', target: 'accounts[0]' },
  ] as const;
  const refresh = prepareIntakeRefresh(id, text, '2026-01-01', incoming, review);
  expect(refresh?.candidates).toEqual([]);
  // Facts without provenance get no target options and become notes labelled with their path.
  // Notes on excluded lines follow them, which puts 'Savings' last.
  expect(refresh?.notes.map(({ label, confidence }) => [label, confidence])).toEqual([
    ['incomes[0].annualGross', 'unmapped'],
    ['assumptions.recentAnnualMagi', 'unmapped'],
    ['Savings', 'unmapped'],
  ]);
  expect(refresh?.notes.at(-1)?.detail).toBe(
    'Not refreshed: accounts[0] is outside the income/MAGI allowlist.',
  );
});

test('nothing is renewed where the review no longer fits the plan that was sealed with it', () => {
  const refresh = prepared();
  const { binding } = refresh;
  const withBinding = (different: Partial<typeof binding>) =>
    reviewed({ ...refresh, binding: { ...binding, ...different } }, ACCEPTED, ACCEPTED);
  // The added space leaves the parsed plan the same but changes the hash of its text.
  expect(withBinding({ basePlanJson: `${binding.basePlanJson} ` })).toBeNull();
  expect(withBinding({ targetPlanId: 'another' })).toBeNull();
  // The decisions refer to candidates by `sourceIndex`, and the emptied list has none to find.
  expect(withBinding({ classification: { ...binding.classification, candidates: [] } })).toBeNull();
  expect(reviewed(refresh, ACCEPTED)).toBeNull();
  // One unusable override stops the accepted income as well; there is no partial result.
  expect(reviewed(refresh, { state: 'overridden', overrideValue: '-1' }, ACCEPTED)).toBeNull();
});
