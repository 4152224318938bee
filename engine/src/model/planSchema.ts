import * as z from 'zod';
import { accountSchema } from './accounts.ts';
import { retirementActionEligibilityFactsSchema } from './actionEligibilityFacts.ts';
import {
  annualFederalTaxFactsSchema,
  retirementActionAnnualTaxFactsSchema,
} from './annualFederalTaxFacts.ts';
import { assumptionsSchema } from './assumptions.ts';
import { employerElectiveDeferralHistoryRowSchema } from './electiveDeferralHistory.ts';
import { expensePlanSchema } from './expenses.ts';
import { idSchema, isoTimestamp } from './fieldKinds.ts';
import { householdSchema } from './household.ts';
import { incomeStreamSchema } from './incomes.ts';
import { inheritedRothTaxCharacterPoolSchema } from './inheritedRothPools.ts';
import {
  careEventSchema,
  incomeFloorSchema,
  insurancePolicySchema,
} from './insuranceAndIncomeFloor.ts';
import { stateTaxPlanFactsSchema } from './stateTaxFacts.ts';
import { strategiesSchema } from './strategies.ts';

/**
 * A new field that plans may lack needs no new version. Make it `exactOptional`, without a default:
 * a default would be filled in and change the fingerprints of stored plans.
 */
export const CURRENT_PLAN_SCHEMA_VERSION = 7;

const name = z.string().min(1);

export const planOriginSchema = z.enum(['user', 'example']);

/**
 * A variant of the plan. This schema does not check the patch: that happens when the scenario is
 * applied.
 */
export const scenarioSchema = z.object({
  id: idSchema,
  name,
  patch: z.record(z.string(), z.unknown()),
});

/** All sections of a plan. `parsePlan` also runs the checks that need the whole plan. */
export const planObjectSchema = z.object({
  schemaVersion: z.literal(CURRENT_PLAN_SCHEMA_VERSION),
  id: idSchema,
  name,
  origin: planOriginSchema.default('user'),
  exampleSourceId: z.exactOptional(z.string()),
  createdAtIso: isoTimestamp,
  updatedAtIso: isoTimestamp,
  household: householdSchema,
  accounts: z.array(accountSchema),
  insurance: z.array(insurancePolicySchema).default(() => []),
  careEvents: z.array(careEventSchema).default(() => []),
  incomes: z.array(incomeStreamSchema),
  incomeFloor: z.exactOptional(incomeFloorSchema),
  expenses: expensePlanSchema,
  strategies: strategiesSchema,
  assumptions: assumptionsSchema,
  retirementActionEligibilityFacts: z.exactOptional(retirementActionEligibilityFactsSchema),
  retirementActionAnnualTaxFacts: z.exactOptional(retirementActionAnnualTaxFactsSchema),
  annualFederalTaxFacts: annualFederalTaxFactsSchema.default(() => ({
    foreignIncomeAdjustments: [],
  })),
  stateTaxFacts: stateTaxPlanFactsSchema.default(() => ({
    householdYearFacts: [],
    hsaYearEvidence: [],
    iraBasisYearEvidence: [],
  })),
  inheritedRothTaxCharacterPools: z.array(inheritedRothTaxCharacterPoolSchema).default(() => []),
  employerElectiveDeferralHistory: z
    .array(employerElectiveDeferralHistoryRowSchema)
    .default(() => []),
  scenarios: z.array(scenarioSchema),
});

export type Plan = z.output<typeof planObjectSchema>;
export type Scenario = z.output<typeof scenarioSchema>;
