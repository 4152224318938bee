import type { AcaPremiumFieldYearContract } from '#engine/model/acaYearContracts.ts';
import {
  type Assumptions,
  createEmptyPlan,
  type Plan,
  type PlanParse,
  parsePlan,
  type Strategies,
} from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { marketplaceYears } from '../planFields/marketplaceYears.ts';
import { exampleFixedNow } from './exampleClock.ts';

// The baselines do not follow the defaults of a new plan: when those change, the examples still
// show what their articles say.

export const EXAMPLE_BASELINE_STRATEGIES: Readonly<Strategies> = {
  withdrawalOrder: { mode: 'sequential' },
  rothConversion: { mode: 'none' },
  qcdAnnual: 0,
  retirementActions: [],
};

export const EXAMPLE_BASELINE_ASSUMPTIONS: Readonly<Assumptions> = {
  inflationPct: 2.5,
  healthcareExtraInflationPct: 2,
  defaultReturnPct: 6,
  ssCola: { mode: 'matchInflation' },
  ssHaircut: null,
  stateEffectiveTaxPct: 0,
  localIncomeTaxPct: 0,
  recentAnnualMagi: 0,
  heirTaxRatePct: 25,
  safeWithdrawalRatePct: 4,
};

/** What an example household sets. `buildExamplePlan` fills in the rest. */
export interface ExampleHousehold
  extends ExamplePlanOptions,
    Pick<Plan, 'household' | 'accounts' | 'expenses'>,
    Partial<Pick<Plan, 'insurance' | 'careEvents' | 'incomes' | 'scenarios'>> {
  /** The example's name in error messages. By default `exampleId`. */
  readonly failureLabel?: string;
}

/**
 * Builds the plan of a household. Throws if the plan schema refuses it, which means that the
 * household or the schema is wrong.
 */
export function buildExamplePlan({
  exampleId,
  failureLabel = exampleId,
  name,
  strategies = {},
  assumptions = {},
  ...sections
}: ExampleHousehold): Plan {
  const blank = createExamplePlan({ exampleId, name, strategies, assumptions });
  return acceptedExamplePlan(failureLabel, parseExamplePlan({ ...blank, ...sections }));
}

export function acceptedExamplePlan(failureLabel: string, parse: PlanParse): Plan {
  if (!parse.ok) throw new Error(`${failureLabel} invalid: ${parse.issues.join('; ')}`);
  return parse.plan;
}

export interface ExamplePlanOptions {
  readonly exampleId: string;
  readonly name: string;
  readonly strategies?: Partial<Strategies>;
  readonly assumptions?: Partial<Assumptions>;
}

/**
 * Creates a blank plan as of the examples' fixed time. A member given in `strategies` or
 * `assumptions` replaces that member of the baseline as a whole.
 */
export function createExamplePlan({
  exampleId,
  name,
  strategies = {},
  assumptions = {},
}: ExamplePlanOptions): Plan {
  return {
    ...createEmptyPlan({ name, newId: exampleIdFactory(exampleId), now: exampleFixedNow }),
    strategies: { ...structuredClone(EXAMPLE_BASELINE_STRATEGIES), ...strategies },
    assumptions: { ...structuredClone(EXAMPLE_BASELINE_ASSUMPTIONS), ...assumptions },
  };
}

/** Creates an id that is the same in every build and that no other example uses. */
export function exampleEntityId(exampleId: string, suffix: string): string {
  return `${exampleId}--${suffix}`;
}

export function exampleIdFactory(exampleId: string): () => string {
  let count = 0;
  return () => exampleEntityId(exampleId, `seq-${count++}`);
}

/**
 * Checks the plan. If it claims the premium tax credit but has no `acaYears`, from which the credit
 * is computed, adds them first.
 */
export function parseExamplePlan(plan: Plan): PlanParse {
  const { healthcare } = plan.expenses;
  const hasCredit = healthcare.applyAcaCredit && healthcare.pre65MonthlyPremiumPerPerson > 0;
  if (hasCredit && healthcare.acaYears === undefined) {
    healthcare.acaYears = marketplaceYears(plan, EXAMPLE_FIXED_YEAR).map(premiumCreditContract);
  }
  return parsePlan(plan);
}

function premiumCreditContract(year: number): AcaPremiumFieldYearContract {
  return {
    year,
    premiumBasis: 'premiumField',
    taxExemptInterest: { state: 'notApplicable', amount: null },
    foreignExclusionAddback: { state: 'notApplicable', amount: null },
    assertions: {
      coverageEligibility: 'supported',
      form8814: 'notApplicable',
      specialAllocation: 'notApplicable',
      marriedFilingSeparatelyException: 'notApplicable',
      selfEmployedHealthInsuranceDeduction: 'notApplicable',
      otherMaterialFacts: 'none',
    },
  };
}
