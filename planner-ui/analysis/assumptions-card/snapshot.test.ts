/*
 * Checks the card from plan to wording: the rows of a new plan, account returns, the origin of
 * planning ages and the text export. Most tests build a snapshot for 2026 and reduce it to short
 * strings by row id, so that one comparison covers both value and provenance.
 */
import { expect, test } from 'vitest';
import { CURRENT_LIFE_TABLE_EDITION } from '#engine/longevity/lifeTableEdition.ts';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { glidepathAllocation } from '../../examples/households/glidepathAllocation.ts';
import { assumptionsExportText } from './exports.ts';
import { buildAssumptionsSnapshot } from './snapshot.ts';

/**
 * Maps each row id to "value | provenance". The tax parameter rows are dropped, so the
 * expectations need not repeat published figures. Ids must differ between groups, because a later
 * duplicate would overwrite an earlier one. The rest parameter lets a test leave out the saved
 * ages altogether.
 */
const rowsOf = (plan: Plan, ...ages: Parameters<typeof buildAssumptionsSnapshot>[2][]) =>
  Object.fromEntries(
    buildAssumptionsSnapshot(plan, 2026, ...ages)
      .groups.filter(({ id }) => id !== 'tax-parameters')
      .flatMap(({ rows }) =>
        rows.map(({ id, value, provenance }) => [id, `${value} | ${provenance}`]),
      ),
  );

// `toEqual` also fails on extra rows, so this shows that a new plan lists no accounts and no asset
// classes.
test('a new plan rests on what the program brings', () => {
  const plan = createEmptyPlan();
  expect(rowsOf(plan)).toEqual({
    inflation: '2.5%/yr | app-default',
    'healthcare-inflation': '+3%/yr on top of general | app-default',
    'default-return': '5.5%/yr (accounts without their own) | app-default',
    swr: '4%/yr | app-default',
    filing: 'Single · KY | user-set',
    'person-0': 'retires at 65, plan runs to age 95 | user-set',
    'ss-cola': 'matches general inflation | app-default',
    'ss-haircut': 'not modeled (scheduled benefits) | app-default',
    'state-tax': 'modeled KY brackets | published-source',
    'local-tax': 'none | app-default',
    'recent-magi': 'not set | app-default',
    'heir-tax': '25% | app-default',
    'withdrawal-order': 'sequential | app-default',
    'roth-conversion': 'none | app-default',
    qcd: 'none | app-default',
  });
  // The order matters here, not just the names, because the JSON export writes the keys in the
  // order in which the snapshot has them.
  expect(Object.keys(buildAssumptionsSnapshot(plan, 2026))).toEqual([
    'planName',
    'packYear',
    'dataAsOf',
    'startYear',
    'projectedParameters',
    'projectedParametersNote',
    'groups',
    'machine',
  ]);
});

test('says what each account is expected to return', () => {
  const plan = glidepathAllocation.build();
  const account = plan.accounts.find(({ type }) => type === 'taxable' || type === 'roth');
  // The check repeats the condition of `find` because TypeScript doesn't narrow the found account
  // by it. It also stops the test with a clear message if the example has no such account.
  if (account?.type !== 'taxable' && account?.type !== 'roth') throw new Error('No such account');
  // Removing the allocation leaves accounts whose return depends on `annualReturnPct` alone.
  const { allocation: _allocation, ...bare } = account;
  const weights = { usStocks: 60, intlStocks: 0, bonds: 40, cash: 0 };
  // One account for each wording: a static mix, the plan's default return and a rate of its own.
  // Classes with zero weight must not show up in the mix.
  plan.accounts = [
    { ...account, allocation: { mode: 'static', rebalancing: 'annual', weights } },
    { ...bare, annualReturnPct: null },
    { ...bare, annualReturnPct: 4.25 },
  ];
  // Only the return of bonds is overridden, so the volatility and yields expected below are the
  // defaults, yet the row counts as set by the user. Cash has no override and stays published.
  plan.assumptions.assetClassParams = { bonds: { returnPct: 3.5 } };
  expect(rowsOf(plan)).toMatchObject({
    'account-0':
      '5.6%/yr blended, static 60% us stocks / 40% bonds, rebalanced annually | user-set',
    'account-1': `${plan.assumptions.defaultReturnPct}%/yr (plan default) | app-default`,
    'account-2': '4.25%/yr | user-set',
    bonds:
      '3.5%/yr return · 7.7% volatility · yields 4% interest / 0% dividends (0% qualified) | user-set',
    cash: expect.stringMatching(/published-source$/),
  });
});

// The saved questionnaire below gives 90. The plan's age of 90 matches it and may name its life
// table, while 91 does not, so the edition must be reported as not recorded. The percentile case
// brings its own edition and ignores the saved result.
test.each<[string, Plan['household']['people'][number]['longevity'], string]>([
  [
    'a percentile',
    {
      planningAge: 92,
      source: 'percentile',
      percentile: { pct: 25, joint: true, tableEdition: CURRENT_LIFE_TABLE_EDITION },
    },
    '(25% survival percentile, joint, SSA 2023 period life table, 2026 Trustees Report)',
  ],
  [
    'its questionnaire',
    { planningAge: 90, source: 'model' },
    '(life-expectancy questionnaire estimate, SSA 2023 period life table, 2026 Trustees Report)',
  ],
  [
    'an older questionnaire',
    { planningAge: 91, source: 'model' },
    '(life-expectancy questionnaire estimate, table edition not recorded)',
  ],
])('says that a planning age comes from %s', (_from, longevity, origin) => {
  const plan = createEmptyPlan();
  for (const person of plan.household.people) person.longevity = longevity;
  // One entry is enough, as the new plan's first person is the one checked.
  const saved = [{ planningAge: 90, tableEdition: CURRENT_LIFE_TABLE_EDITION }];
  expect(rowsOf(plan, saved)['person-0']).toContain(origin);
});

test('writes the card as text that names its sources', () => {
  const plan = createEmptyPlan({ name: 'Ann’s plan' });
  const [first] = plan.household.people;
  // A second person makes this a two-person household that still files as Single, which is what
  // brings up the note checked below.
  if (first) plan.household.people.push({ ...first, id: 'partner', name: 'Ben' });
  const lines = assumptionsExportText(buildAssumptionsSnapshot(plan, 2026)).split('\n');
  expect(lines[0]).toBe('Corvanta assumptions, Ann’s plan');
  expect(lines).toContain('- General inflation: 2.5%/yr (app default)');
  // The COLA row is an app default but has a `sourceId`, so its line must end with the source in
  // brackets.
  expect(lines.find((line) => line.startsWith('- Social Security COLA'))).toMatch(
    /\(app default\) \[.+: https:\/\/.+\]$/,
  );
  // Fixes the layout around a group: a blank line before its heading, and the note directly after
  // it, ahead of the rows.
  const longevity = lines.indexOf('## Household & longevity');
  expect(lines[longevity - 1]).toBe('');
  expect(lines[longevity + 1]).toMatch(/^Two people on a Single-filing plan: /);
  expect(lines.at(-1)).toMatch(/^Monte Carlo page\)\. Success .*plan\.$/);
});
