import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { exampleOf } from '#planner-ui/examples/testing/exampleOf.ts';
import { parseReportModel, readBlock } from './readReportModel.ts';
import { REPORT_BLOCK_IDS, type ReportEvidence } from './reportBlocks.ts';
import { buildReportModel, type ReportModelInput, serializeReportModel } from './reportModel.ts';

const PREPARED = '2026-01-05T09:30:00.000Z';

function reportOf(plan: Plan, more: Partial<ReportModelInput> = {}) {
  const { result, summary, startYear } = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR });
  return buildReportModel({ plan, result, summary, startYear, generatedAtIso: PREPARED, ...more });
}

const findings: ReportEvidence = {
  objectiveId: 'max-after-tax-estate',
  objectiveLabel: 'Maximize after-tax estate',
  recommendationState: 'neutral',
  winnerLabel: 'current plan strategy',
  winnerSource: 'incumbent',
  validation: null,
  candidates: [],
  claimAge: {
    outcome: 'aca-unpriced',
    unpricedAca: [
      { year: 2027, reasons: ['missing-year-contract'] },
      { year: 2028, reasons: ['missing-year-contract'] },
      { year: 2029, reasons: ['tax-year-parameters-unsupported'] },
    ],
    combinationsEvaluated: 1,
    winningClaimLabel: null,
    jointExactEstate: 0,
    currentClaimExactEstate: 0,
    claimChangeEstateGain: 0,
    estateYear: 2059,
  },
};

test.each(['example-couple', 'inherited-ira-beneficiary', 'ltc-shock'])(
  'the report of %s is read back as it was written',
  (id) => {
    const model = reportOf(exampleOf(id));
    const text = serializeReportModel(model);
    expect(text).toMatch(/^\{"blocks":\{"aca-ledger":\{"projectedIncomeTaxNote":null,"rows":\[/);
    expect(parseReportModel(text)).toEqual({ ok: true, model });
    expect(Object.keys(model.blocks)).toEqual(REPORT_BLOCK_IDS);
    for (const blockId of REPORT_BLOCK_IDS) {
      expect(readBlock(model, blockId)).toEqual(model.blocks[blockId]);
    }
  },
);

test('holds what its caller adds, and nothing in its place where there is none', () => {
  const plan = exampleOf('example-couple');
  plan.expenses.healthcare.acaYearsRemoved = [{ edit: 'partnerAdded', years: [2028, 2029] }];
  const bare = reportOf(plan, { advisorRecommendations: [] });
  expect(bare.provenance).toMatchObject({ engineVersion: null, hostVersion: null });
  expect(bare.blocks['modeled-findings']).toBeNull();
  expect(bare.blocks['advisor-recommendations']).toBeNull();

  const advice = { heading: 'Wait', body: 'Claim at 70.', authoredBy: 'Kim' };
  const full = reportOf(plan, {
    modeledFindings: findings,
    advisorRecommendations: [advice, { ...advice, adoptedAtIso: PREPARED }],
    build: { engineVersion: '1.0.0', hostVersion: '2.0.0' },
  });
  expect(full.provenance).toMatchObject({ engineVersion: '1.0.0', hostVersion: '2.0.0' });
  expect(full.blocks['advisor-recommendations']?.entries).toEqual([
    { ...advice, adoptedAtIso: null },
    { ...advice, adoptedAtIso: PREPARED },
  ]);
  // Only the credit of 2028 is unknown because of an edit.
  expect(full.blocks['modeled-findings']?.claimAge?.unpricedAca).toEqual([
    { year: 2027, reasons: ['missing-year-contract'] },
    { year: 2028, reasons: ['missing-year-contract'], removedBy: 'partnerAdded' },
    { year: 2029, reasons: ['tax-year-parameters-unsupported'] },
  ]);
});

test.each([
  ['inherited-ira-beneficiary', 'Household'],
  ['example-couple', 'Joint'],
])('in %s, what names no owner belongs to "%s"', (id, owner) => {
  const plan = exampleOf(id);
  const shared = plan.accounts.findIndex(({ ownerPersonId }) => ownerPersonId === null);
  expect(reportOf(plan).blocks.accounts.rows[shared]?.owner).toBe(owner);
});

test('every row has unassigned cash, or none has', () => {
  const rowsOf = (plan: Plan) => reportOf(plan).blocks['chart-data'].rows;
  const plan = exampleOf('early-career-match');
  expect(rowsOf(plan).some((row) => 'unassignedCash' in row)).toBe(false);
  plan.accounts = plan.accounts.filter(({ type }) => type !== 'cash' && type !== 'taxable');
  const amounts = rowsOf(plan).map(({ unassignedCash }) => unassignedCash);
  expect(amounts).not.toContain(undefined);
  expect(Math.max(...amounts.map(Number))).toBeGreaterThan(0);
});

test('tells of state tax only what a household can settle', () => {
  const plan = exampleOf('hsa-stealth-retirement');
  const { result } = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR });
  expect(result.warnings).toContainEqual(expect.stringMatching(/^California HSA result/));
  const { warnings } = reportOf(plan).blocks['modeling-notes'];
  expect(warnings.filter((warning) => /California|state/.test(warning))).toEqual([]);
  expect(result.warnings).toEqual(expect.arrayContaining([...warnings]));
  expect(warnings).not.toEqual([]);
});

test('is dated now unless it is told when', () => {
  const before = new Date().toISOString();
  const { generatedAtIso } = reportOf(exampleOf('ltc-shock'), { generatedAtIso: undefined });
  expect(generatedAtIso >= before && generatedAtIso <= new Date().toISOString()).toBe(true);
});

test('says the same on a machine of another language and time zone', () => {
  const write = `
    import { projectPlan } from '#engine/projection/projectPlan.ts';
    import { getExampleById } from '#planner-ui/examples/examplePlans.ts';
    import { buildReportModel, serializeReportModel } from '#report-model/reportModel.ts';
    const plan = getExampleById('example-couple').build();
    const projected = projectPlan(plan, { startYear: ${EXAMPLE_FIXED_YEAR} });
    const model = buildReportModel({ ...projected, plan, generatedAtIso: '${PREPARED}' });
    process.stdout.write(serializeReportModel(model));`;
  const text = execFileSync(process.execPath, ['--input-type=module', '--eval', write], {
    env: { LC_ALL: 'de_DE.UTF-8', TZ: 'Asia/Tokyo' },
    encoding: 'utf8',
  });
  expect(text).toBe(serializeReportModel(reportOf(exampleOf('example-couple'))));
});
