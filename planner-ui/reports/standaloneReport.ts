import { chartDataCsv } from '#report-model/reportDataCsv.ts';
import { buildReportModel, type ReportModelInput } from '#report-model/reportModel.ts';
import type { ReportModel } from '#report-model/reportModelTypes.ts';
import { dateLabel } from '../explain/times.ts';
import { escapeHtml, muted } from './htmlText.ts';
import { type ReportBranding, soundBranding } from './reportBranding.tsx';
import {
  acaLedgerSection,
  accountsSection,
  advisorSection,
  appendixSection,
  assumptionsSection,
  headlineSection,
  householdSection,
  incomeSection,
  provenanceSection,
  recommendationSection,
  warningsSection,
} from './standaloneSections.ts';

export interface StandaloneReportInput
  extends Pick<ReportModelInput, 'plan' | 'result' | 'summary' | 'startYear'> {
  /** By default the current time. */
  readonly preparedAtIso?: string | undefined;
  /** The optimizer's findings. */
  readonly recommendationEvidence?: ReportModelInput['modeledFindings'];
  readonly branding?: ReportBranding | null;
}

/**
 * A plan's report as one page that any browser opens, without the program and without a network.
 */
export function buildStandaloneReportHtml({
  preparedAtIso,
  recommendationEvidence,
  branding = null,
  ...projected
}: StandaloneReportInput): string {
  const model = buildReportModel({
    ...projected,
    generatedAtIso: preparedAtIso,
    modeledFindings: recommendationEvidence,
  });
  return renderStandaloneReportHtml(model, branding);
}

export function renderStandaloneReportHtml(
  model: ReportModel,
  branding: ReportBranding | null = null,
): string {
  const { blocks, planName, startYear } = model;
  const { productName, accentColor, logoDataUri, logoAlt, footerNote } = soundBranding(branding);
  const disclaimer = (text: string) => `<p class="disclaimer">${escapeHtml(text)}</p>`;
  return [
    '<!doctype html>',
    '<html lang="en">',
    '<head>',
    '<meta charset="utf-8">',
    '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<title>${escapeHtml(planName)} · ${escapeHtml(productName)} report</title>`,
    `<style>${styleSheet(accentColor, logoDataUri !== null)}</style>`,
    '</head>',
    '<body>',
    '<main>',
    '<header>',
    ...(logoDataUri === null
      ? []
      : [`<img class="report-logo" src="${logoDataUri}" alt="${escapeHtml(logoAlt)}">`]),
    `<h1>${escapeHtml(planName)}</h1>`,
    muted(
      `${escapeHtml(productName)} self-contained HTML report prepared ${escapeHtml(dateLabel(model.generatedAtIso))}. Projection start year: ${startYear}.`,
    ),
    '</header>',
    ...blocks.disclosures.statements.map(disclaimer),
    ...(blocks.household.incompleteData ? [disclaimer(MISSING_DATA)] : []),
    headlineSection(model),
    recommendationSection(blocks['modeled-findings'], startYear) +
      advisorSection(blocks['advisor-recommendations']),
    householdSection(blocks.household),
    accountsSection(blocks.accounts),
    incomeSection(blocks['income-sources']),
    assumptionsSection(model),
    acaLedgerSection(blocks['aca-ledger']),
    warningsSection(blocks['modeling-notes']),
    appendixSection(blocks),
    provenanceSection(model),
    `<details><summary>Embedded chart/automation data CSV</summary><pre>${escapeHtml(chartDataCsv(blocks['chart-data']))}</pre></details>`,
    ...(footerNote === null ? [] : [muted(escapeHtml(footerNote))]),
    '</main>',
    '</body>',
    '</html>',
    '',
  ].join('\n');
}

const MISSING_DATA =
  "Missing data: this plan has no income sources and no funded accounts, so the projection reflects an incomplete setup rather than a funded plan's outlook.";

/** The styles are part of the file, because it cannot use those of the program. */
function styleSheet(accentColor: string, hasLogo: boolean): string {
  const logo = '.report-logo { display: block; max-width: 280px; max-height: 56px; }';
  return `
:root { color-scheme: light; }
* { box-sizing: border-box; }
body { margin: 0; background: #f5f4ef; color: #1c2630; font: 15px/1.5 system-ui, sans-serif; font-variant-numeric: tabular-nums; }
main { max-width: 1040px; margin: 0 auto; padding: 32px 24px 48px; }
header { margin-bottom: 16px; padding-bottom: 12px; border-bottom: 3px solid ${accentColor}; }
${hasLogo ? logo : ''}
h1, h2, h3 { line-height: 1.25; break-after: avoid; }
h1 { margin: 12px 0 4px; font-size: 30px; }
h2 { margin: 32px 0 8px; font-size: 20px; }
h3 { margin: 16px 0 8px; font-size: 16px; }
p { margin: 8px 0; }
.muted { color: #4d5a67; }
.disclaimer { padding: 10px 14px; border-radius: 8px; background: #ecebe4; }
section { overflow-x: auto; }
table { width: 100%; border-collapse: collapse; font-size: 13px; }
th, td { padding: 6px 8px; border-bottom: 1px solid #d9d7cd; text-align: left; vertical-align: top; }
th { background: #ecebe4; font-weight: 600; }
td:first-child:nth-last-child(-n + 4) { width: 22%; }
td:has(a) { width: 30%; }
tr { break-inside: avoid; }
a { color: #0d5b63; overflow-wrap: anywhere; }
details { margin-top: 32px; }
pre { max-height: 220px; overflow: auto; padding: 8px; background: #ecebe4; font-size: 12px; }
@media print {
  body { background: #fff; }
  main { max-width: none; padding: 0; }
  section { overflow: visible; }
  table { font-size: 10px; }
  th, td { padding: 4px; }
  a { color: inherit; }
}
`;
}
