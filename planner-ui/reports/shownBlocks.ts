import * as z from 'zod';
import type { AcaContractEdit } from '#engine/model/acaContractRemovals.ts';
import { calendarYear } from '#engine/model/fieldKinds.ts';
import type { StoredReportModel } from '#report-model/reportModelTypes.ts';
import { REMOVED_BY_PHRASE } from '../explain/unpricedCreditTexts.ts';

// What a report's parts must hold to be shown. Stored reports come from other versions and other
// computers, and nobody has looked into their parts before.

const text = z.string();
const year = calendarYear;
/** What could not be reckoned was stored as null. */
const amount = z
  .number()
  .nullable()
  .transform((value) => value ?? Number.NaN);
const amountOrNone = z.number().nullable();
const list = <Item extends z.ZodType>(item: Item) => z.array(item).readonly();
/** More years than anybody lives would only hold up the window. */
const yearly = <Item extends z.ZodType>(item: Item) => z.array(item).max(200).readonly();

const retirementRule = z.enum(['retirementAge', 'wagesPastRetirementAge', 'wagesEnd', 'startYear']);

const fiBasis = z.object({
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
    z.object({
      personName: text.nullable(),
      rule: retirementRule,
      year: z.number(),
      lastYearAlive: z.number(),
    }),
  ),
});

const claimAgeEvidence = z.object({
  outcome: z.exactOptional(
    z.enum(['no-claims', 'already-claimed', 'aca-unpriced', 'no-age-left', 'searched']),
  ),
  unpricedAca: z.exactOptional(
    list(
      z.object({
        year,
        reasons: list(text),
        removedBy: z.exactOptional(z.enum(Object.keys(REMOVED_BY_PHRASE) as AcaContractEdit[])),
      }),
    ),
  ),
  alreadyClaimed: z.exactOptional(
    list(
      z.object({
        personId: text,
        name: text,
        claimAge: z.object({ years: z.number(), months: z.number() }),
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

const SHOWN_BLOCKS = {
  'headline-results': z.object({
    endingNetWorth: amount,
    endingAfterTaxEstate: amount,
    depletionYear: year.nullable(),
    lifetimeTaxesAndPenalties: amount,
    fiNumber: amountOrNone,
    coastFireNumber: amountOrNone,
    fiBasis,
  }),
  'modeled-findings': z.object({
    objectiveLabel: text,
    winnerSource: text,
    winnerLabel: text,
    recommendationState: text,
    validation: z
      .object({
        baselineAfterTaxEstate: amount,
        candidateAfterTaxEstate: amount,
        afterTaxEstateDelta: amount,
        lifetimeTaxDelta: amount,
        moneyLastsYearsDelta: z.number(),
        requestedConversionTotal: amount,
        executedConversionTotal: amount,
        executedConversionRatio: amount,
        firstMateriallyUnexecutedYear: year.nullable(),
      })
      .nullable(),
    candidates: list(
      z.object({
        candidateId: text,
        label: text,
        afterTaxEstateDelta: amount,
        lifetimeTaxDelta: amount,
        moneyLastsYearsDelta: z.number(),
        lossReason: text,
      }),
    ),
    claimAge: claimAgeEvidence.nullable(),
  }),
  household: z.object({
    filingStatus: text,
    state: text,
    people: list(
      z.object({
        name: text,
        dob: text,
        retirementAge: z.number().nullable(),
        planningAge: z.number(),
      }),
    ),
    incompleteData: z.boolean(),
  }),
  accounts: z.object({
    rows: list(
      z.object({
        name: text,
        type: text,
        typeLabel: text,
        owner: text,
        balance: amount,
        annualReturnPct: z.number().nullable(),
      }),
    ),
  }),
  'inherited-schedules': z.object({
    accounts: list(
      z.object({
        accountName: text,
        regimeLabel: text,
        finalDeadlineYear: year.nullable(),
        isLegacyApproximation: z.boolean(),
        isRefusal: z.boolean(),
        isSuccessorScope: z.boolean(),
        needsProfessionalConfirmation: z.boolean(),
        years: yearly(
          z.object({
            year,
            kindLabel: text,
            requiredAmount: amount,
            executedRequiredAmount: amount,
          }),
        ),
      }),
    ),
  }),
  'income-sources': z.object({ rows: list(z.object({ label: text, detail: text })) }),
  assumptions: z.object({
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
  'aca-ledger': z.object({
    rows: yearly(
      z.object({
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
  'modeling-notes': z.object({ warnings: list(text) }),
  'year-ledger': z.object({
    rows: yearly(
      z.object({
        year,
        income: amount,
        expenses: amount,
        contributions: amount,
        rmd: amount,
        rothConversion: amount,
        taxAndPenalties: amount,
        magi: amount,
        withdrawals: amount,
        investable: amount,
        netWorth: amount,
      }),
    ),
  }),
  'chart-data': z.object({
    rows: yearly(
      z.object({
        year,
        cash: amount,
        taxable: amount,
        equityComp: amount,
        traditional: amount,
        roth: amount,
        hsa: amount,
        income: amount,
        spendingPlusTax: amount,
        unassignedCash: z.exactOptional(amount),
      }),
    ),
  }),
  'parameter-sources': z.object({
    sources: list(z.object({ label: text, figures: text, publisher: text, url: text })),
  }),
  disclosures: z.object({ statements: list(text) }),
  'advisor-recommendations': z.object({
    entries: list(
      z.object({
        heading: text,
        body: text,
        authoredBy: text,
        adoptedAtIso: text.nullable(),
      }),
    ),
  }),
};

export type ShownBlockId = keyof typeof SHOWN_BLOCKS;
export type ShownBlock<Id extends ShownBlockId> = z.output<(typeof SHOWN_BLOCKS)[Id]>;

/** A part of a stored report. Null: it has none, or says nothing in it. */
export function readBlock<Id extends ShownBlockId>(
  { blocks }: Pick<StoredReportModel, 'blocks'>,
  id: Id,
): ShownBlock<Id> | null | 'damaged' {
  const stored = Object.hasOwn(blocks, id) ? blocks[id] : null;
  if (stored === null || stored === undefined) return null;
  const read = SHOWN_BLOCKS[id].safeParse(stored);
  return read.success ? (read.data as ShownBlock<Id>) : 'damaged';
}

const provenance = z.object({
  federalParameterPackYear: z.number(),
  stateParameterPackYear: z.number(),
  parameterDataAsOf: text,
  parameterDataBasis: text,
  acaCoverageYears: z.exactOptional(
    list(
      z.object({
        coverageYear: z.number(),
        applicablePercentageSource: text,
        povertyGuidelineSource: text,
      }),
    ),
  ),
  projectedParameters: z.exactOptional(text.nullable()),
});

export type ShownProvenance = z.output<typeof provenance>;

/** Null: it is damaged. */
export function readProvenance(
  model: Pick<StoredReportModel, 'provenance'>,
): ShownProvenance | null {
  return provenance.safeParse(model.provenance).data ?? null;
}
