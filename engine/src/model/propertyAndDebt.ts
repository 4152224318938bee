import * as z from 'zod';
import { accountBase, sharePct } from './accountCommon.ts';
import {
  assertedFactProvenanceSchema,
  calendarYear,
  isoDate,
  nonNegative,
  pct,
  withRules,
} from './fieldKinds.ts';

/** The loan's balance on a day on which its monthly mortgage insurance (MIP) was assessed. */
const mipAssessmentSchema = z.strictObject({
  assessmentDate: isoDate,
  outstandingBalanceBeforeMip: nonNegative,
  provenance: assertedFactProvenanceSchema,
});

const mipAssessmentLedgerEvidenceSchema = z.strictObject({
  completeThroughDate: isoDate,
  noUnrepresentedTransactionsAfterLastAssessment: z.boolean(),
  provenance: assertedFactProvenanceSchema,
});

const principalLimitFactorProvenanceSchema = assertedFactProvenanceSchema.extend({
  kind: z.exactOptional(z.enum(['quoted', 'hudTableVerified', 'unverified'])),
});

/**
 * The line of credit of a reverse mortgage, the home equity conversion mortgage (HECM). It is
 * estimated from the lender's quote or the borrower's age. Where `calculationMode` says so, it is
 * calculated from HUD facts.
 */
export const hecmLineOfCreditSchema = withRules(
  z.object({
    openYear: calendarYear,
    /**
     * Percentage of the home's value. Absent: `hecmPrincipalLimitFactorPct` for the youngest
     * borrower's age. Not read in the mode `hudValidated`.
     */
    principalLimitPct: z.exactOptional(z.number().min(5).max(75)),
    /**
     * Yearly growth of the principal limit and of the debt, whatever the home's value does. In the
     * mode `hudValidated`, a complete ledger of the servicer states the debt instead, except for
     * what the projection itself has drawn.
     */
    growthRatePct: z.number().min(0).max(15),
    upfrontCostPct: z.exactOptional(z.number().min(0).max(10)),
    /**
     * Any line is drawn if the accounts cannot pay. A coordinated one is also drawn after a year of
     * market losses, so that the portfolio can recover.
     */
    drawPolicy: z.enum(['coordinated', 'lastResort']),
    /** Absent: `legacyQuoteEstimate`. */
    calculationMode: z.exactOptional(z.enum(['legacyQuoteEstimate', 'hudValidated'])),
    hudTransactionKind: z.exactOptional(
      z.enum(['ordinaryOrigination', 'purchase', 'refinance', 'unknown']),
    ),
    caseAssignmentDate: z.exactOptional(isoDate),
    closingDate: z.exactOptional(isoDate),
    outstandingBalanceAtMipAssessmentByMonth: z.exactOptional(z.array(mipAssessmentSchema)),
    mipAssessmentLedgerEvidence: z.exactOptional(mipAssessmentLedgerEvidenceSchema),
    firstMipPeriodConvention: z.exactOptional(z.enum(['fullCalendarMonths', 'unknown'])),
    appraisedValue: z.exactOptional(nonNegative),
    verifiedPrincipalLimitFactorPct: z.exactOptional(sharePct),
    principalLimitFactorProvenance: z.exactOptional(principalLimitFactorProvenanceSchema),
    otherClosingCosts: z.exactOptional(nonNegative),
    closingDayBorrowerAdvance: z.exactOptional(nonNegative),
    closingDayBorrowerAdvanceTreatment: z.exactOptional(
      z.enum(['alreadyIncludedInStartingCash', 'disburseAtModeledClosing', 'unknown']),
    ),
  }),
  (line, addIssue) => {
    if (line.calculationMode !== 'hudValidated') return;
    for (const [fact, message] of HUD_FACTS) {
      if (line[fact] === undefined || line[fact] === 'unknown') addIssue([fact], message);
    }
  },
);

const HUD_FACTS = [
  ['caseAssignmentDate', 'hudValidated HECM requires caseAssignmentDate'],
  ['closingDate', 'hudValidated HECM requires closingDate for monthly MIP timing'],
  ['hudTransactionKind', 'hudValidated HECM requires a verified transaction kind'],
  ['appraisedValue', 'hudValidated HECM requires appraisedValue'],
  ['verifiedPrincipalLimitFactorPct', 'hudValidated HECM requires verifiedPrincipalLimitFactorPct'],
  ['principalLimitFactorProvenance', 'hudValidated HECM requires principalLimitFactorProvenance'],
] as const;

/** The property's value grows with general inflation, so `annualReturnPct` is ignored. */
export const propertySchema = z.object({
  ...accountBase,
  type: z.literal('property'),
  value: nonNegative,
  /** Null: never sold. */
  plannedSaleYear: calendarYear.nullable(),
  /** What a sale without a `costBasis` brings, untaxed. Null: the value in the sale year. */
  expectedNetProceeds: nonNegative.nullable(),
  /** Where it is given, the sale is taxed on its gain and `expectedNetProceeds` is ignored. */
  costBasis: z.exactOptional(nonNegative),
  /** Percentage of the sale price. */
  sellingCostPct: z.exactOptional(z.number().min(0).max(25)),
  /** Whether gain is excluded from tax, up to the limit of IRC § 121. */
  primaryResidence: z.exactOptional(z.boolean()),
  /** Up to this amount, the gain of a sale is taxed as ordinary income and never excluded. */
  depreciationRecapture: z.exactOptional(nonNegative),
  propertyTaxAnnual: z.exactOptional(nonNegative),
  insuranceAnnual: z.exactOptional(nonNegative),
  hecm: z.exactOptional(hecmLineOfCreditSchema),
});

export const debtSchema = z.object({
  ...accountBase,
  type: z.literal('debt'),
  balance: nonNegative,
  interestPct: pct,
  /**
   * Principal and interest. What a lender collects for tax and insurance belongs to the property.
   */
  monthlyPayment: nonNegative,
  /** The year in which all that is left is paid at once. */
  payoffYear: z.exactOptional(calendarYear.nullable()),
});

export type HecmLineOfCredit = z.output<typeof hecmLineOfCreditSchema>;
export type Property = z.output<typeof propertySchema>;
export type Debt = z.output<typeof debtSchema>;
