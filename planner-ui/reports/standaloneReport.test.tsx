import { afterEach, expect, test, vi } from 'vitest';
import { PARAMETER_DATA_AS_OF } from '#engine/params/dataEdition.ts';
import type { ClaimAgeEvidence, ReportEvidence } from '#report-model/reportBlocks.ts';
import { downloadStandaloneReport } from './downloadStandaloneReport.ts';
import type { ReportBranding } from './reportBranding.tsx';
import { buildStandaloneReportHtml, type StandaloneReportInput } from './standaloneReport.ts';
import { exampleReport } from './testing/exampleReport.ts';

const couple = exampleReport('example-couple');

function opened(input: StandaloneReportInput): Document {
  return new DOMParser().parseFromString(buildStandaloneReportHtml(input), 'text/html');
}

/** The text in the second cell of the row that begins with `name`. */
function cell(report: Document, name: string): string | null | undefined {
  const row = [...report.querySelectorAll('tr')].find(
    ({ cells }) => cells[0]?.textContent === name,
  );
  return row?.cells[1]?.textContent;
}

afterEach(() => vi.unstubAllGlobals());

test('needs nothing but itself, and takes no text for markup', () => {
  const hostile = '<script>alert(1)</script> & "Co"';
  const input = exampleReport('inherited-ira-beneficiary', (plan) => {
    plan.name = hostile;
    for (const account of plan.accounts) account.name = hostile;
  });
  const report = opened({ ...input, branding: { productName: hostile, footerNote: hostile } });
  expect(report.querySelectorAll('script, link, iframe, object, img, [onload]')).toHaveLength(0);
  expect(report.querySelector('style')?.textContent).not.toMatch(/url\(|@import/);
  expect(report.querySelector('h1')?.textContent).toBe(hostile);
  expect(report.title).toBe(`${hostile} · ${hostile} report`);
  expect(report.querySelector('main')?.lastElementChild?.textContent).toBe(hostile);
});

test('has a table for all that the plan holds, and its figures once more for a spreadsheet', () => {
  const report = opened({ ...couple, preparedAtIso: new Date(2026, 0, 5).toISOString() });
  expect(report.querySelector('header p')?.textContent).toBe(
    'Corvanta self-contained HTML report prepared January 5, 2026. Projection start year: 2026.',
  );
  expect([...report.querySelectorAll('h2')].map(({ textContent }) => textContent)).toEqual([
    'Headline results',
    'Household',
    'Accounts',
    'Income',
    'Assumptions and provenance',
    'ACA current-year ledger',
    'Modeling notes',
    'Year-by-year ledger appendix',
    `Parameter source appendix: figures as of ${PARAMETER_DATA_AS_OF}`,
  ]);
  expect(cell(report, 'Money lasts')).toBe('Full plan through 2059');
  expect(report.querySelector('pre')?.textContent).toMatch(/^year,cash,taxable,/);
});

test.each([
  ['accentColor', 'teal', '3px solid teal'],
  ['accentColor', 'red; } body { display: none', '3px solid #B8860B'],
  [
    'logoDataUri',
    ' data:image/png;base64,QUJD ',
    'src="data:image/png;base64,QUJD" alt="Corvanta"',
  ],
  ['productName', '  Acme  ', '· Acme report'],
] as const)('a firm that gives %s as %j', (member, value, expected) => {
  expect(buildStandaloneReportHtml({ ...couple, branding: { [member]: value } })).toContain(
    expected,
  );
});

test.each([
  'data:image/bmp;base64,QUJD',
  'data:image/PNG;base64,QUJD',
  'https://example.com/a.png',
])('a logo that is %s is left out', (logoDataUri) => {
  const html = buildStandaloneReportHtml({ ...couple, branding: { logoDataUri } });
  expect(html).not.toMatch(/report-logo|<img/);
});

test('says from when on the money is short', () => {
  const short = exampleReport('under-saved-single');
  const { depletionYear } = short.summary;
  expect(depletionYear).not.toBeNull();
  const last = Number(depletionYear) - 1;
  expect(cell(opened(short), 'Money lasts')).toBe(
    `Through ${last} (runs short in ${depletionYear})`,
  );
});

const claimAge: ClaimAgeEvidence = {
  outcome: 'searched',
  alreadyClaimed: [
    { personId: 'p1', name: 'Ann', claimAge: { years: 66, months: 2 }, claimYear: 2024 },
  ],
  combinationsEvaluated: 3,
  winningClaimLabel: 'Ben claims at 70',
  jointExactEstate: 1_200_000,
  currentClaimExactEstate: 1_150_000,
  claimChangeEstateGain: 50_000,
  estateYear: 2059,
};
const evidence: ReportEvidence = {
  objectiveId: 'max-after-tax-estate',
  objectiveLabel: 'Maximize after-tax estate',
  recommendationState: 'beneficial',
  winnerLabel: 'Fill the 22% bracket',
  winnerSource: 'candidate',
  validation: {
    baselineAfterTaxEstate: 1_000_000,
    candidateAfterTaxEstate: 1_050_000,
    afterTaxEstateDelta: 50_000,
    endingNetWorthDelta: 0,
    lifetimeTaxDelta: -7,
    moneyLastsYearsDelta: 0,
    requestedConversionTotal: 100_000,
    executedConversionTotal: 99_500,
    executedConversionRatio: 0.995,
    firstMateriallyUnexecutedYear: null,
    traditionalDepletionYear: null,
    recommendationState: 'beneficial',
  },
  candidates: [],
  claimAge,
};

test('carries what the optimizer recommends', () => {
  const report = opened({ ...couple, recommendationEvidence: evidence });
  expect(cell(report, 'After-tax estate delta')).toBe('+$50,000');
  expect(cell(report, 'Lifetime tax delta')).toBe('−$7');
  expect(cell(report, 'Money-lasts delta')).toBe('0 year(s)');
  expect(cell(report, 'Executed conversions')).toBe('$99,500 (100%)');
  expect(cell(report, 'Social Security claim held')).toMatch(/^Ann claimed at 66 and 2 months/);
  expect(cell(report, 'Claim-change estate gain (2059 dollars)')).toBe('+$50,000');
  expect(cell(report, 'First material execution shortfall')).toBeUndefined();
});

test('says why no other claim age was looked for, and nothing that a search would have found', () => {
  const refused: ClaimAgeEvidence = { ...claimAge, outcome: 'already-claimed' };
  const report = opened({ ...couple, recommendationEvidence: { ...evidence, claimAge: refused } });
  expect(cell(report, 'Social Security claim age')).toMatch(/Ann claimed at 66 and 2 months/);
  expect(cell(report, 'SS claim combinations optimized')).toBeUndefined();
  expect(report.body.textContent).not.toContain('Claim-change estate gain');
});

test.each<[planName: string, branding: ReportBranding | null, fileName: string]>([
  ['Smith & Jones 2026', null, 'smith-jones-2026-corvanta-report.html'],
  ['計画', { productName: 'Acme & Sons, LLC.' }, 'corvanta-plan-acme-sons-llc-report.html'],
  ['-- Plan --', { productName: '!!!' }, 'plan-corvanta-report.html'],
])(
  'the report of %s is saved under a name that every computer takes',
  async (name, branding, fileName) => {
    const exportDataFile = vi.fn(async () => ({ ok: true, name: fileName }));
    vi.stubGlobal('desktop', { exportDataFile });
    const input = { ...couple, plan: { ...couple.plan, name }, branding };
    expect(await downloadStandaloneReport(input)).toBe(`Saved as ${fileName}.`);
    expect(exportDataFile).toHaveBeenCalledWith(
      expect.stringMatching(/^<!doctype html>/),
      expect.objectContaining({ suggestedName: fileName }),
    );
  },
);
