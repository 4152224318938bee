import * as z from 'zod';
import { calendarYear } from '#engine/model/fieldKinds.ts';
import { acaContractRemovalSchema } from '#engine/model/healthcare.ts';
import { YEAR_LEDGER_COLUMNS, type YearLedgerAmount } from './yearLedger.ts';

// The content of a report, block by block. Amounts are in the dollars of their own year, except the
// two FI targets. A new report has a member for every block. A stored report is shown as far as its
// blocks match: it may come from another version of the program or from another computer, and its
// blocks were not checked before.
//
// Plan records keep their report for years, with its fingerprint. So no member may be removed or
// get another meaning, and a new one has to be optional, because earlier reports lack it.

const text = z.string();
const year = calendarYear;
/** An amount that could not be computed is stored as null and read as `NaN`. */
const amount = z
  .number()
  .nullable()
  .transform((value) => value ?? Number.NaN);
const amountOrNone = z.number().nullable();
const record = <Members extends z.ZodRawShape>(members: Members) => z.object(members).readonly();
const list = <Item extends z.ZodType>(item: Item) => z.array(item).readonly();
/**
 * At most 200 years, which is more than anybody lives. A longer list would only block the window.
 */
const yearly = <Item extends z.ZodType>(item: Item) => z.array(item).max(200).readonly();

const retirementRule = z.enum(['retirementAge', 'wagesPastRetirementAge', 'wagesEnd', 'startYear']);

/** What the target of financial independence (FI) is based on. */
const fiBasis = record({
  spendingYear: year.nullable(),
  spendingSource: z.enum([
    'noRetirementInPlan',
    'baseAnnual',
    'projection',
    'conversionTaxIncluded',
    'conversionFreeProjection',
  ]),
  retirementYear: year.nullable(),
  retirementRule: retirementRule.nullable(),
  personLastYearAlive: year.nullable(),
  withdrawalRatePct: z.number(),
  personName: text.nullable(),
  householdSize: z.number(),
  conversionExecuted: z.boolean(),
  notRetiring: list(
    record({
      personName: text.nullable(),
      rule: retirementRule,
      year: z.number(),
      lastYearAlive: z.number(),
    }),
  ),
});

/**
 * What the proposed Roth conversions would change, together with other claim ages if these are
 * proposed, too. The candidate is a projection with the proposal, the baseline one of the plan as
 * it is. Also compares the requested conversions with those that the projection could execute.
 */
const validationEvidence = record({
  baselineAfterTaxEstate: amount,
  candidateAfterTaxEstate: amount,
  afterTaxEstateDelta: amount,
  endingNetWorthDelta: amount,
  lifetimeTaxDelta: amount,
  moneyLastsYearsDelta: z.number(),
  requestedConversionTotal: amount,
  executedConversionTotal: amount,
  executedConversionRatio: amount,
  firstMateriallyUnexecutedYear: year.nullable(),
  traditionalDepletionYear: year.nullable(),
  recommendationState: text,
});

const candidateEvidence = record({
  candidateId: text,
  label: text,
  afterTaxEstateDelta: amount,
  lifetimeTaxDelta: amount,
  moneyLastsYearsDelta: z.number(),
  lossReason: text,
});

const claimAgeEvidence = record({
  outcome: z.exactOptional(
    z.enum(['no-claims', 'already-claimed', 'aca-unpriced', 'no-age-left', 'searched']),
  ),
  unpricedAca: z.exactOptional(
    list(
      record({
        year,
        reasons: list(text),
        /** The edit of the plan that removed the year's credit details. */
        removedBy: z.exactOptional(acaContractRemovalSchema.shape.edit),
      }),
    ),
  ),
  alreadyClaimed: z.exactOptional(
    list(
      record({
        personId: text,
        name: text,
        claimAge: record({ years: z.number(), months: z.number() }),
        claimYear: z.number(),
      }),
    ),
  ),
  combinationsEvaluated: z.number(),
  winningClaimLabel: text.nullable(),
  jointExactEstate: amount,
  currentClaimExactEstate: amount,
  claimChangeEstateGain: amount,
  estateYear: z.number(),
});

/** The optimizer's findings and the reasons for them, as a report states them. */
const reportEvidence = record({
  objectiveId: text,
  objectiveLabel: text,
  recommendationState: text,
  winnerLabel: text,
  winnerSource: text,
  validation: validationEvidence.nullable(),
  candidates: list(candidateEvidence),
  /** Null if the optimizer was not asked to compare claim ages, too. */
  claimAge: claimAgeEvidence.nullable(),
});

/** How one inherited account is emptied, and by which rules. */
const inheritedSchedule = record({
  accountId: text,
  accountName: text,
  regime: text,
  regimeLabel: text,
  matrixRow: text,
  classification: text.nullable(),
  finalDeadlineYear: year.nullable(),
  refusalReason: text.nullable(),
  refusalCode: text.nullable(),
  isLegacyApproximation: z.boolean(),
  isRefusal: z.boolean(),
  /** Whether the beneficiary dies before the projection ends. */
  isSuccessorScope: z.boolean(),
  needsProfessionalConfirmation: z.boolean(),
  notes: list(text),
  citations: list(text),
  facts: list(text),
  years: yearly(
    record({
      year,
      requirementKind: text,
      kindLabel: text,
      requiredAmount: amount,
      executedRequiredAmount: amount,
      voluntaryAmount: amount,
    }),
  ),
});

/** Earlier reports lack columns that were added later. Their amounts are then `NaN`. */
const ledgerAmount = amount.prefault(null);
const ledgerAmounts = Object.fromEntries(
  YEAR_LEDGER_COLUMNS.map(({ name }) => [name, ledgerAmount]),
) as Record<YearLedgerAmount, typeof ledgerAmount>;

/** All blocks of a report. Reports show them in another order. */
export const REPORT_BLOCKS = {
  'headline-results': record({
    endingNetWorth: amount,
    endingAfterTaxEstate: amount,
    endingInvestable: amount,
    depletionYear: year.nullable(),
    lifetimeTaxesAndPenalties: amount,
    lifetimeRothConversions: amount,
    /** In the first year's dollars, like `coastFireNumber`. */
    fiNumber: amountOrNone,
    fiYear: year.nullable(),
    fiAge: z.number().nullable(),
    coastFireNumber: amountOrNone,
    averagePreRetirementSavingsRatePct: amount,
    fiBasis,
  }),
  'modeled-findings': reportEvidence.nullable(),
  household: record({
    filingStatus: text,
    state: text,
    people: list(
      record({
        name: text,
        dob: text,
        retirementAge: z.number().nullable(),
        planningAge: z.number(),
      }),
    ),
    incompleteData: z.boolean(),
  }),
  accounts: record({
    rows: list(
      record({
        id: text,
        name: text,
        type: text,
        typeLabel: text,
        owner: text,
        balance: amount,
        /** Null if the plan states no return for this account. */
        annualReturnPct: z.number().nullable(),
      }),
    ),
  }),
  'inherited-schedules': record({ accounts: list(inheritedSchedule) }),
  'income-sources': record({
    rows: list(record({ id: text, type: text, label: text, detail: text })),
  }),
  assumptions: record({
    inflationPct: z.number(),
    healthcareExtraInflationPct: z.number(),
    defaultReturnPct: z.number(),
    safeWithdrawalRatePct: z.number(),
    stateEffectiveTaxPct: z.number(),
    localIncomeTaxPct: z.number(),
    heirTaxRatePct: z.number(),
    rothConversionSummary: text,
    withdrawalOrderSummary: text,
    spendingPolicySummary: text,
  }),
  'aca-ledger': record({
    rows: yearly(
      record({
        year,
        grossEnrollmentPremium: amount,
        applicableSlcspPremium: amountOrNone,
        modeledAllowablePtc: amountOrNone,
        economicNetPremium: amount,
        readiness: text,
      }),
    ),
    projectedIncomeTaxNote: text.nullable(),
  }),
  'modeling-notes': record({ warnings: list(text) }),
  'year-ledger': record({ rows: yearly(record({ year, ...ledgerAmounts })) }),
  'chart-data': record({
    rows: yearly(
      record({
        year,
        cash: amount,
        taxable: amount,
        equityComp: amount,
        traditional: amount,
        roth: amount,
        hsa: amount,
        income: amount,
        spendingPlusTax: amount,
        /** Cash for which the plan has no account. If one row has this member, all rows have it. */
        unassignedCash: z.exactOptional(amount),
      }),
    ),
  }),
  'parameter-sources': record({
    sources: list(record({ label: text, figures: text, publisher: text, url: text })),
  }),
  disclosures: record({ statements: list(text) }),
  'advisor-recommendations': record({
    entries: list(
      record({ heading: text, body: text, authoredBy: text, adoptedAtIso: text.nullable() }),
    ),
  }).nullable(),
};

export type ReportBlockId = keyof typeof REPORT_BLOCKS;
export const REPORT_BLOCK_IDS = Object.keys(REPORT_BLOCKS) as readonly ReportBlockId[];

export type ReportBlocks = {
  readonly [Id in ReportBlockId]: z.output<(typeof REPORT_BLOCKS)[Id]>;
};
/** The content of a block that is not null. */
export type FilledBlock<Id extends ReportBlockId> = NonNullable<ReportBlocks[Id]>;

export type ReportEvidence = z.output<typeof reportEvidence>;
export type ValidationEvidence = z.output<typeof validationEvidence>;
export type CandidateEvidence = z.output<typeof candidateEvidence>;
export type ClaimAgeEvidence = z.output<typeof claimAgeEvidence>;

/** Which law figures and which versions of the program a report was computed with. */
export const REPORT_PROVENANCE = record({
  federalParameterPackYear: z.number(),
  stateParameterPackYear: z.number(),
  acaCoverageYears: z.exactOptional(
    list(
      record({
        coverageYear: z.number(),
        applicablePercentageSource: text,
        povertyGuidelineSource: text,
      }),
    ),
  ),
  projectedParameters: z.exactOptional(text.nullable()),
  parameterDataAsOf: text,
  parameterDataBasis: text,
  engineVersion: text.nullable(),
  hostVersion: text.nullable(),
});

export type ReportProvenance = z.output<typeof REPORT_PROVENANCE>;
