import { canonicalScenarioJson } from '#engine/foundation/canonicalJson.ts';
import type { Plan } from '#engine/model/plan.ts';
import { PARAMETER_DATA_AS_OF, PARAMETER_DATA_BASIS } from '#engine/params/dataEdition.ts';
import { LATEST_PACK_YEAR } from '#engine/params/packForYear.ts';
import { PARAMETER_PROVENANCE } from '#engine/params/provenance.ts';
import { ACA_COVERAGE_YEARS } from '#engine/params/yearTables.ts';
import { isPlanIncomplete } from '#engine/projection/isPlanIncomplete.ts';
import type { ProjectionResult } from '#engine/projection/simulate/simulatePlan.ts';
import type { ProjectionSummary } from '#engine/projection/summary.ts';
import {
  balancesByCategory,
  hasUnassignedCash,
  spendingWithTaxAndPenalties,
} from '#engine/projection/yearFigures.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { LATEST_STATE_PACK_YEAR } from '#engine/tax/stateTax/records/statePackYear.ts';
import { acaLedgerSummary, acaProjectedIncomeTaxNote } from './acaLedgerSummary.ts';
import { snapshotFindings } from './findingsSnapshot.ts';
import { fiTargetBasisFacts } from './fiTargetBasis.ts';
import { buildInheritedSchedules } from './inheritedSchedules.ts';
import { modelingNotes } from './modelingNotes.ts';
import { normalizeJson } from './normalizeJson.ts';
import { ACCOUNT_LABEL, accountBalance, incomeLabel, ownerName } from './planLabels.ts';
import {
  conversionSummary,
  incomeDetail,
  spendingPolicySummary,
  withdrawalSummary,
} from './planSummaryTexts.ts';
import { projectedParametersSentence } from './projectedParameterTexts.ts';
import type { ReportBlocks, ReportEvidence, ReportProvenance } from './reportBlocks.ts';
import { REPORT_MODEL_KIND, REPORT_MODEL_VERSION, type ReportModel } from './reportModelTypes.ts';
import { roundDollar } from './roundDollar.ts';
import { YEAR_LEDGER_COLUMNS, type YearLedgerAmount } from './yearLedger.ts';

export interface ReportModelInput {
  readonly plan: Plan;
  readonly result: Pick<ProjectionResult, 'endYear' | 'years' | 'warnings'>;
  readonly summary: ProjectionSummary;
  readonly startYear: number;
  /** By default the current time. */
  readonly generatedAtIso?: string | undefined;
  readonly modeledFindings?: ReportEvidence | undefined;
  readonly advisorRecommendations?: readonly AdvisorRecommendation[] | undefined;
  readonly build?: Partial<Pick<ReportProvenance, 'engineVersion' | 'hostVersion'>> | undefined;
}

/** What an adviser recommends in their own words. */
interface AdvisorRecommendation {
  readonly heading: string;
  readonly body: string;
  readonly authoredBy: string;
  readonly adoptedAtIso?: string;
}

export function buildReportModel(input: ReportModelInput): ReportModel {
  return {
    kind: REPORT_MODEL_KIND,
    version: REPORT_MODEL_VERSION,
    planName: input.plan.name,
    generatedAtIso: input.generatedAtIso ?? new Date().toISOString(),
    startYear: input.startYear,
    endYear: input.result.endYear,
    provenance: provenanceOf(input),
    blocks: blocksOf(input),
  };
}

/**
 * The text of a report for storage. Equal reports have equal texts, and so the same fingerprint.
 */
export function serializeReportModel(model: ReportModel): string {
  return canonicalScenarioJson(normalizeJson(model));
}

function provenanceOf({ plan, startYear, build }: ReportModelInput): ReportProvenance {
  return {
    federalParameterPackYear: LATEST_PACK_YEAR,
    stateParameterPackYear: LATEST_STATE_PACK_YEAR,
    acaCoverageYears: ACA_COVERAGE_YEARS.map(
      ({ coverageYear, applicablePercentageSource, povertyGuidelineSource }) => ({
        coverageYear,
        applicablePercentageSource,
        povertyGuidelineSource,
      }),
    ),
    projectedParameters: projectedParametersSentence(startYear, plan.assumptions),
    parameterDataAsOf: PARAMETER_DATA_AS_OF,
    parameterDataBasis: PARAMETER_DATA_BASIS,
    engineVersion: build?.engineVersion ?? null,
    hostVersion: build?.hostVersion ?? null,
  };
}

function blocksOf({ plan, result, summary, ...input }: ReportModelInput): ReportBlocks {
  const { years } = result;
  return {
    'headline-results': headlineResults(summary, plan),
    'modeled-findings': snapshotFindings(input.modeledFindings, plan.expenses.healthcare),
    household: householdBlock(plan),
    accounts: accountsBlock(plan),
    'inherited-schedules': buildInheritedSchedules(plan, years),
    'income-sources': {
      rows: plan.incomes.map((stream) => ({
        id: stream.id,
        type: stream.type,
        label: incomeLabel(plan, stream),
        detail: incomeDetail(stream),
      })),
    },
    assumptions: assumptionsBlock(plan),
    'aca-ledger': acaLedgerBlock(years),
    'modeling-notes': { warnings: modelingNotes(result) },
    'year-ledger': { rows: years.map(yearLedgerRow) },
    'chart-data': { rows: chartDataRows(plan, result) },
    'parameter-sources': {
      sources: PARAMETER_PROVENANCE.map(({ label, figures, publisher, url }) => ({
        label,
        figures,
        publisher,
        url,
      })),
    },
    disclosures: { statements: [REPORT_EDUCATIONAL_DISCLAIMER] },
    'advisor-recommendations': recommendationsBlock(input.advisorRecommendations),
  };
}

function headlineResults(summary: ProjectionSummary, plan: Plan): ReportBlocks['headline-results'] {
  return {
    endingNetWorth: roundDollar(summary.endingNetWorth),
    endingAfterTaxEstate: roundDollar(summary.endingAfterTaxEstate),
    endingInvestable: roundDollar(summary.endingInvestable),
    depletionYear: summary.depletionYear,
    lifetimeTaxesAndPenalties: roundDollar(summary.lifetimeTaxesAndPenalties),
    lifetimeRothConversions: roundDollar(summary.lifetimeRothConversions),
    fiNumber: roundedOrNull(summary.fiNumber),
    fiYear: summary.fiYear,
    fiAge: summary.fiAge,
    coastFireNumber: roundedOrNull(summary.coastFireNumber),
    averagePreRetirementSavingsRatePct:
      Math.round(summary.averagePreRetirementSavingsRatePct * 10) / 10,
    fiBasis: fiTargetBasisFacts(summary, plan),
  };
}

const roundedOrNull = (amount: number | null): number | null =>
  amount === null ? null : roundDollar(amount);

function householdBlock(plan: Plan): ReportBlocks['household'] {
  const { filingStatus, state, people } = plan.household;
  return {
    filingStatus,
    state,
    people: people.map(({ name, dob, retirementAge, longevity }) => ({
      name,
      dob,
      retirementAge,
      planningAge: longevity.planningAge,
    })),
    incompleteData: isPlanIncomplete(plan),
  };
}

function accountsBlock(plan: Plan): ReportBlocks['accounts'] {
  return {
    rows: plan.accounts.map((account) => ({
      id: account.id,
      name: account.name,
      type: account.type,
      typeLabel: ACCOUNT_LABEL[account.type],
      owner: ownerName(plan, account.ownerPersonId),
      balance: accountBalance(account),
      annualReturnPct: account.annualReturnPct,
    })),
  };
}

function assumptionsBlock(plan: Plan): ReportBlocks['assumptions'] {
  const { assumptions } = plan;
  return {
    inflationPct: assumptions.inflationPct,
    healthcareExtraInflationPct: assumptions.healthcareExtraInflationPct,
    defaultReturnPct: assumptions.defaultReturnPct,
    safeWithdrawalRatePct: assumptions.safeWithdrawalRatePct,
    stateEffectiveTaxPct: assumptions.stateEffectiveTaxPct,
    localIncomeTaxPct: assumptions.localIncomeTaxPct,
    heirTaxRatePct: assumptions.heirTaxRatePct,
    rothConversionSummary: conversionSummary(plan),
    withdrawalOrderSummary: withdrawalSummary(plan),
    spendingPolicySummary: spendingPolicySummary(plan),
  };
}

function acaLedgerBlock(years: readonly YearResult[]): ReportBlocks['aca-ledger'] {
  return {
    rows: acaLedgerSummary(years).map((row) => ({
      year: row.year,
      grossEnrollmentPremium: roundDollar(row.grossEnrollmentPremium),
      applicableSlcspPremium: roundedOrNull(row.applicableSlcspPremium),
      modeledAllowablePtc: roundedOrNull(row.modeledAllowablePtc),
      economicNetPremium: roundDollar(row.economicNetPremium),
      readiness: row.readiness,
    })),
    projectedIncomeTaxNote: acaProjectedIncomeTaxNote(years),
  };
}

function yearLedgerRow(year: YearResult): ReportBlocks['year-ledger']['rows'][number] {
  const amounts = YEAR_LEDGER_COLUMNS.map(
    ({ name, amountOf }) => [name, roundDollar(amountOf(year))] as const,
  );
  return {
    year: year.year,
    ...(Object.fromEntries(amounts) as Record<YearLedgerAmount, number>),
  };
}

function chartDataRows(
  plan: Plan,
  { years }: Pick<ProjectionResult, 'years'>,
): ReportBlocks['chart-data']['rows'] {
  const isCashUnassigned = years.some(hasUnassignedCash);
  return years.map((year) => {
    const { cash, taxable, equityComp, traditional, roth, hsa } = balancesByCategory(plan, year);
    return {
      year: year.year,
      cash: roundDollar(cash),
      taxable: roundDollar(taxable),
      equityComp: roundDollar(equityComp),
      traditional: roundDollar(traditional),
      roth: roundDollar(roth),
      hsa: roundDollar(hsa),
      income: roundDollar(year.incomes.total),
      spendingPlusTax: roundDollar(spendingWithTaxAndPenalties(year)),
      ...(isCashUnassigned && { unassignedCash: roundDollar(year.unassignedCash) }),
    };
  });
}

/**
 * Plan records store this text, and their `disclosure.version` depends on it. The text may have at
 * most 4,000 characters.
 */
const REPORT_EDUCATIONAL_DISCLAIMER =
  'For education and planning. This report shows what a simplified model makes of the facts and assumptions that were entered. Amounts are in each year’s own dollars, unless today’s dollars are named. It is no forecast and no guarantee: markets, laws and lives will differ. It is not tax, legal, investment, accounting, insurance or medical advice. Check what matters with a qualified professional before you act on it.';

function recommendationsBlock(
  recommendations: readonly AdvisorRecommendation[] = [],
): ReportBlocks['advisor-recommendations'] {
  if (recommendations.length === 0) return null;
  return {
    entries: recommendations.map(({ heading, body, authoredBy, adoptedAtIso = null }) => ({
      heading,
      body,
      authoredBy,
      adoptedAtIso,
    })),
  };
}
