/*
 * Builds a complete starting plan and removes filing sources from plans. Creation returns a new
 * object each time, with ids and clock supplied by the caller if wanted, so that results can be
 * repeated. The two functions for filing sources change the plan they are given and return
 * nothing. When no source is left, they remove the member itself instead of leaving an empty list.
 */
import { CURRENT_PLAN_SCHEMA_VERSION, type Plan } from './planSchema.ts';
import { UNNAMED_PERSON } from './possessiveOf.ts';

export interface EmptyPlanOptions {
  readonly name?: string;
  readonly newId?: () => string;
  readonly now?: () => Date;
}

/**
 * Only tells the compiler of the global and creates nothing. The global must exist at run time
 * unless `newId` is given.
 */
declare const crypto: { randomUUID(): string };

/**
 * Creates the plan from which new plans start. Its ids and timestamps are new on each call, unless
 * `newId` and `now` are given.
 */
export function createEmptyPlan({
  name = 'My plan',
  newId = () => crypto.randomUUID(),
  now = () => new Date(),
}: EmptyPlanOptions = {}): Plan {
  // The order of these two calls matters to callers whose `newId` yields a fixed sequence: the
  // person gets the first id, the plan the second.
  const personId = newId();
  const id = newId();
  // The clock is read once, so a new plan has equal creation and update times.
  const createdAtIso = now().toISOString();
  return {
    schemaVersion: CURRENT_PLAN_SCHEMA_VERSION,
    id,
    name,
    origin: 'user',
    createdAtIso,
    updatedAtIso: createdAtIso,
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'KY',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: personId,
          name: UNNAMED_PERSON,
          dob: '1970-01-01',
          sex: 'average',
          retirementAge: 65,
          longevity: { planningAge: 95, source: 'manual' },
        },
      ],
    },
    accounts: [],
    insurance: [],
    careEvents: [],
    incomes: [],
    expenses: {
      baseAnnual: 0,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 0,
        applyAcaCredit: false,
        medicareExtrasMonthlyPerPerson: 0,
      },
    },
    strategies: {
      withdrawalOrder: { mode: 'sequential' },
      rothConversion: { mode: 'none' },
      qcdAnnual: 0,
      retirementActions: [],
    },
    assumptions: {
      inflationPct: 2.5,
      healthcareExtraInflationPct: 3,
      defaultReturnPct: 5.5,
      ssCola: { mode: 'matchInflation' },
      ssHaircut: null,
      stateEffectiveTaxPct: 0,
      localIncomeTaxPct: 0,
      recentAnnualMagi: 0,
      heirTaxRatePct: 25,
      safeWithdrawalRatePct: 4,
    },
    annualFederalTaxFacts: { foreignIncomeAdjustments: [] },
    stateTaxFacts: { householdYearFacts: [], hsaYearEvidence: [], iraBasisYearEvidence: [] },
    inheritedRothTaxCharacterPools: [],
    employerElectiveDeferralHistory: [],
    scenarios: [],
  };
}

/**
 * Deletes the filing sources of these owners from `plan` itself. An edit of their accounts makes
 * the sources stale.
 */
export function clearRetirementActionAnnualTaxFactsForOwners(
  plan: Plan,
  ownerPersonIds: readonly string[],
): void {
  const facts = plan.retirementActionAnnualTaxFacts;
  // With no owners named, the facts stay as they are, even if their list is empty.
  if (facts === undefined || ownerPersonIds.length === 0) return;
  const records = facts.ownedNonRothIraAnnualFilingSourceRecords;
  const kept = records.filter(({ ownerPersonId }) => !ownerPersonIds.includes(ownerPersonId));
  // If no listed owner has a record, both tests fail and the plan keeps the same facts object.
  // Otherwise a new object is assigned, and the old list is not altered.
  if (kept.length === 0) delete plan.retirementActionAnnualTaxFacts;
  else if (kept.length < records.length) {
    plan.retirementActionAnnualTaxFacts = { ownedNonRothIraAnnualFilingSourceRecords: kept };
  }
}

/**
 * Removes the key, so that `in` no longer finds it. A plan without these facts is left as it is.
 */
export function discardRetirementActionAnnualTaxFacts(plan: Plan): void {
  delete plan.retirementActionAnnualTaxFacts;
}
