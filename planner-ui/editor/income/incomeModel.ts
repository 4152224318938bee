import type { IncomeStream, Person, Plan, SocialSecurityIncome } from '#engine/model/plan.ts';
import { socialSecurityColaAssumptionPct } from '#engine/socialSecurity/benefitAdjustments.ts';
import type { PiaFromEarningsResult } from '#engine/socialSecurity/piaFromEarnings.ts';
import { type PiaAsOf, resolveStreamPiaMonthly } from '#engine/socialSecurity/streamPia.ts';
import { newId } from '../newId.ts';

/** In the order in which they are offered. */
export const INCOME_LABEL = {
  wages: 'Wages',
  socialSecurity: 'Social Security',
  recurring: 'Recurring income',
  oneTime: 'One-time income',
} as const satisfies Record<IncomeStream['type'], string>;

export function makeIncome(
  type: IncomeStream['type'],
  personId: string,
  startYear: number,
): IncomeStream {
  const id = newId();
  switch (type) {
    case 'wages':
      return { type, id, personId, annualGross: 0, endAge: null, realGrowthPct: 0 };
    case 'socialSecurity':
      return {
        type,
        id,
        personId,
        piaMonthly: 0,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      };
    case 'recurring':
      return {
        type,
        id,
        label: 'Rental income',
        annualAmount: 0,
        startYear: null,
        endYear: null,
        inflationAdjusted: true,
        taxTreatment: 'ordinary',
      };
    case 'oneTime':
      return {
        type,
        id,
        label: 'Inheritance',
        year: startYear + 1,
        amount: 0,
        inflationAdjusted: true,
        taxTreatment: 'none',
      };
  }
}

/** The terms on which a benefit from earnings is put into dollars of the plan's first year. */
export function piaAsOfPlan({ assumptions }: Plan, startYear: number): PiaAsOf {
  return { startYear, colaAssumptionPct: socialSecurityColaAssumptionPct(assumptions) };
}

export interface ResolvedPia {
  readonly piaMonthly: number | null;
  /** What to know about the amount, or why there is none. */
  readonly warning: string | null;
  /** How a benefit from earnings came about. */
  readonly detail: PiaFromEarningsResult | null;
}

export function resolvePia(
  person: Person,
  stream: SocialSecurityIncome,
  asOf: PiaAsOf,
): ResolvedPia {
  const resolution = resolveStreamPiaMonthly(stream, person, asOf);
  switch (resolution.status) {
    case 'entered':
      return { piaMonthly: resolution.piaMonthly, warning: null, detail: null };
    case 'noPiaNoEarnings':
      return noPia('No PIA entered and no earnings history.');
    case 'earningsError':
      return noPia(`Earnings history could not be used (${resolution.error.code}).`);
    case 'fromEarnings': {
      const { piaMonthly, detail, standInColaYears } = resolution;
      return { piaMonthly, detail, warning: standInWarning(detail, standInColaYears) };
    }
  }
}

const noPia = (warning: string): ResolvedPia => ({ piaMonthly: null, warning, detail: null });

function standInWarning(
  { usesStandInForFutureTables }: PiaFromEarningsResult,
  standInColaYears: readonly number[],
): string | null {
  const sentences: string[] = [];
  if (usesStandInForFutureTables) {
    sentences.push('PIA uses stand-in SSA tables for years beyond published data.');
  }
  if (standInColaYears.length > 0) {
    sentences.push(
      `PIA uses the plan's COLA assumption for cost-of-living increases SSA has not yet announced (${standInColaYears.join(', ')}).`,
    );
  }
  return sentences.join(' ') || null;
}

/** The plan with other claims, each at a whole age. People who are not named keep theirs. */
export function planWithClaimAges(
  plan: Plan,
  claimByPersonId: Readonly<Record<string, number>>,
): Plan {
  const copy = structuredClone(plan);
  for (const income of copy.incomes) {
    if (income.type !== 'socialSecurity') continue;
    const years = claimByPersonId[income.personId];
    if (years !== undefined) income.claimAge = { years, months: 0 };
  }
  return copy;
}

/** `67y`, or `66y 4m`. */
export function ageText(years: number, months: number): string {
  return months === 0 ? `${years}y` : `${years}y ${months}m`;
}
