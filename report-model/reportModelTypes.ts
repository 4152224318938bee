import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import type { IncomeStream, Plan } from '#engine/model/plan.ts';
import type { ProjectionSummary } from '#engine/projection/summary.ts';
import type { BalancesByCategory } from '#engine/projection/yearFigures.ts';
import type { AcaLedgerRow } from './acaLedgerSummary.ts';
import type { ReportEvidence } from './findingsSnapshot.ts';
import type { FiTargetBasisFacts } from './fiTargetBasis.ts';
import type { InheritedSchedule } from './inheritedSchedules.ts';

export const REPORT_MODEL_KIND = 'corvanta.report-model';

/** One more for each change that an older reader would take for something else. */
export const REPORT_MODEL_VERSION = 1;

/**
 * All that a report says, in rounded figures and finished sentences. It is kept for years with its
 * fingerprint and never reckoned again, so members may be added, and none may change its meaning.
 */
export interface ReportModel extends ReportEnvelope {
  readonly provenance: ReportProvenance;
  readonly blocks: ReportBlocks;
}

/** A report as it is read back: another version may have written it, or somebody's hand. */
export interface StoredReportModel extends ReportEnvelope {
  readonly provenance: JsonRecord;
  readonly blocks: JsonRecord;
}

interface ReportEnvelope {
  readonly kind: typeof REPORT_MODEL_KIND;
  readonly version: number;
  readonly planName: string;
  readonly generatedAtIso: string;
  readonly startYear: number;
  readonly endYear: number;
}

/** The law figures and programs behind the report's figures. */
export type ReportProvenance = {
  readonly federalParameterPackYear: number;
  readonly stateParameterPackYear: number;
  readonly acaCoverageYears: readonly {
    readonly coverageYear: number;
    readonly applicablePercentageSource: string;
    readonly povertyGuidelineSource: string;
  }[];
  readonly projectedParameters: string | null;
  readonly parameterDataAsOf: string;
  readonly parameterDataBasis: string;
  readonly engineVersion: string | null;
  readonly hostVersion: string | null;
};

/** Amounts are in the dollars of their own year, but for the two FI targets. */
export type ReportBlocks = {
  readonly 'headline-results': HeadlineResults;
  readonly 'modeled-findings': ReportEvidence | null;
  readonly household: {
    readonly filingStatus: Plan['household']['filingStatus'];
    readonly state: string;
    readonly people: readonly {
      readonly name: string;
      readonly dob: string;
      readonly retirementAge: number | null;
      readonly planningAge: number;
    }[];
    readonly incompleteData: boolean;
  };
  readonly accounts: {
    readonly rows: readonly {
      readonly id: string;
      readonly name: string;
      readonly type: Plan['accounts'][number]['type'];
      readonly typeLabel: string;
      readonly owner: string;
      readonly balance: number;
      /** Null: the plan's default. */
      readonly annualReturnPct: number | null;
    }[];
  };
  readonly 'inherited-schedules': { readonly accounts: readonly InheritedSchedule[] };
  readonly 'income-sources': {
    readonly rows: readonly {
      readonly id: string;
      readonly type: IncomeStream['type'];
      readonly label: string;
      readonly detail: string;
    }[];
  };
  readonly assumptions: ReportAssumptions;
  readonly 'aca-ledger': {
    readonly rows: readonly AcaLedgerRow[];
    readonly projectedIncomeTaxNote: string | null;
  };
  readonly 'modeling-notes': { readonly warnings: readonly string[] };
  readonly 'year-ledger': { readonly rows: readonly YearLedgerRow[] };
  readonly 'chart-data': { readonly rows: readonly ChartDataRow[] };
  readonly 'parameter-sources': {
    readonly sources: readonly {
      readonly label: string;
      readonly figures: string;
      readonly publisher: string;
      readonly url: string;
    }[];
  };
  readonly disclosures: { readonly statements: readonly string[] };
  readonly 'advisor-recommendations': {
    readonly entries: readonly (Omit<AdvisorRecommendation, 'adoptedAtIso'> & {
      readonly adoptedAtIso: string | null;
    })[];
  } | null;
};

export type ReportBlockId = keyof ReportBlocks;

/** What a report holds, in its order. */
export const REPORT_BLOCK_IDS: readonly ReportBlockId[] = [
  'headline-results',
  'modeled-findings',
  'household',
  'accounts',
  'inherited-schedules',
  'income-sources',
  'assumptions',
  'aca-ledger',
  'modeling-notes',
  'year-ledger',
  'chart-data',
  'parameter-sources',
  'disclosures',
  'advisor-recommendations',
];

export interface HeadlineResults
  extends Pick<
    ProjectionSummary,
    | 'endingNetWorth'
    | 'endingAfterTaxEstate'
    | 'endingInvestable'
    | 'depletionYear'
    | 'lifetimeTaxesAndPenalties'
    | 'lifetimeRothConversions'
    /** In the first year's dollars, as the coast-FIRE number is. */
    | 'fiNumber'
    | 'fiYear'
    | 'fiAge'
    | 'coastFireNumber'
    | 'averagePreRetirementSavingsRatePct'
  > {
  readonly fiBasis: FiTargetBasisFacts;
}

interface ReportAssumptions {
  readonly inflationPct: number;
  readonly healthcareExtraInflationPct: number;
  readonly defaultReturnPct: number;
  readonly safeWithdrawalRatePct: number;
  readonly stateEffectiveTaxPct: number;
  readonly localIncomeTaxPct: number;
  readonly heirTaxRatePct: number;
  readonly rothConversionSummary: string;
  readonly withdrawalOrderSummary: string;
  readonly spendingPolicySummary: string;
}

export interface YearLedgerRow {
  readonly year: number;
  readonly income: number;
  readonly expenses: number;
  readonly contributions: number;
  readonly rmd: number;
  readonly rothConversion: number;
  readonly taxAndPenalties: number;
  readonly magi: number;
  readonly withdrawals: number;
  readonly investable: number;
  readonly netWorth: number;
}

export interface ChartDataRow extends BalancesByCategory {
  readonly year: number;
  readonly income: number;
  readonly spendingPlusTax: number;
  /** In every row or in none. */
  readonly unassignedCash?: number;
}

/** What an adviser recommends in their own words. */
export interface AdvisorRecommendation {
  readonly heading: string;
  readonly body: string;
  readonly authoredBy: string;
  readonly adoptedAtIso?: string;
}
