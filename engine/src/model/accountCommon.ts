import * as z from 'zod';
import {
  calendarYear,
  idSchema,
  nonNegative,
  pct,
  variants,
  wholeNumber,
  withRules,
} from './fieldKinds.ts';

/**
 * Types of rows that hold an investable balance. Rows of these types with the same id are one
 * account.
 */
export const BALANCE_ACCOUNT_TYPES: ReadonlySet<string> = new Set([
  'cash',
  'taxable',
  'equityComp',
  'traditional',
  'roth',
  'hsa',
]);

/** Types of rows that must name an owner. Rows of other types may be joint. */
export const individuallyOwnedAccountTypes: ReadonlySet<string> = new Set([
  'traditional',
  'roth',
  'hsa',
  'pension',
  'annuity',
]);

/** A percentage of a whole. */
export const sharePct = z.number().min(0).max(100);

export const estateBeneficiarySchema = z.object({
  destination: z.enum(['spouse', 'nonSpouse', 'charity']),
  /** Charity's share if `destination` is `charity`. The rest goes to heirs other than a spouse. */
  charityPct: z.exactOptional(sharePct),
});

/** The members that every row of a plan's accounts begins with. */
export const accountBase = {
  id: idSchema,
  name: z.string().min(1),
  /** Null: owned by the whole household. */
  ownerPersonId: idSchema.nullable(),
  /** Read only for investable balances without an `allocation`. Null: the plan's default return. */
  annualReturnPct: pct.nullable(),
  estateBeneficiary: z.exactOptional(estateBeneficiarySchema),
};

/** A yearly contribution between two ages, both included. Null leaves an end open. */
export const contributionPhaseSchema = z.object({
  annualAmount: nonNegative,
  fromAge: wholeNumber(0, 100).nullable().default(null),
  toAge: wholeNumber(0, 100).nullable().default(null),
  /** On top of inflation. */
  escalationPct: pct.default(0),
});

export const employerMatchSchema = z.object({
  matchPct: pct,
  capPctOfPay: pct,
});

/** The order of every list of weights, parameters or returns by asset class. */
export const ASSET_CLASS_IDS = ['usStocks', 'intlStocks', 'bonds', 'cash'] as const;

const weight = sharePct.default(0);

export const allocationWeightsSchema = withRules(
  z.object({ usStocks: weight, intlStocks: weight, bonds: weight, cash: weight }),
  ({ usStocks, intlStocks, bonds, cash }, addIssue) => {
    // Sums of decimals are a hair off: 0.7, 88.4 and 11.4 come to more than 100.5.
    if (Math.abs(usStocks + intlStocks + bonds + cash - 100) > 0.5 + 1e-9) {
      addIssue([], 'allocation weights must sum to 100%');
    }
  },
);

const rebalancing = z.enum(['annual', 'none']).default('annual');

/** How an account is spread over the asset classes, year by year. */
export const assetAllocationPolicySchema = variants('mode', [
  z.object({
    mode: z.literal('static'),
    rebalancing,
    weights: allocationWeightsSchema,
  }),
  z.object({
    mode: z.literal('linear'),
    rebalancing,
    from: allocationWeightsSchema,
    to: allocationWeightsSchema,
    startYear: calendarYear,
    endYear: calendarYear,
  }),
  z.object({
    mode: z.literal('staged'),
    rebalancing,
    stages: z.array(z.object({ fromYear: calendarYear, weights: allocationWeightsSchema })).min(1),
  }),
  z.object({
    mode: z.literal('custom'),
    rebalancing,
    targets: z.array(z.object({ year: calendarYear, weights: allocationWeightsSchema })).min(1),
  }),
]);

export const assetClassOverrideSchema = z.object({
  returnPct: z.exactOptional(pct),
  volatilityPct: z.exactOptional(nonNegative),
  interestYieldPct: z.exactOptional(nonNegative),
  dividendYieldPct: z.exactOptional(nonNegative),
  qualifiedRatioPct: z.exactOptional(sharePct),
});

const assetClassOverride = z.exactOptional(assetClassOverrideSchema);

/** Figures that a plan sets in place of `DEFAULT_ASSET_CLASS_PARAMS`. */
export const assetClassParamOverridesSchema = z.object({
  usStocks: assetClassOverride,
  intlStocks: assetClassOverride,
  bonds: assetClassOverride,
  cash: assetClassOverride,
});

export type EstateBeneficiary = z.output<typeof estateBeneficiarySchema>;
export type ContributionPhase = z.output<typeof contributionPhaseSchema>;
export type EmployerMatch = z.output<typeof employerMatchSchema>;
export type AssetClassId = (typeof ASSET_CLASS_IDS)[number];
export type AllocationWeights = z.output<typeof allocationWeightsSchema>;
export type AssetAllocationPolicy = z.output<typeof assetAllocationPolicySchema>;
export type AssetClassOverride = z.output<typeof assetClassOverrideSchema>;
export type AssetClassParamOverrides = z.output<typeof assetClassParamOverridesSchema>;
