import type { Person, Plan, SocialSecurityIncome } from '#engine/model/plan.ts';
import { socialSecurityColaAssumptionPct } from '#engine/socialSecurity/benefitAdjustments.ts';
import type { PiaFromEarningsResult } from '#engine/socialSecurity/piaFromEarnings.ts';
import { type PiaAsOf, resolveStreamPiaMonthly } from '#engine/socialSecurity/streamPia.ts';

export interface ResolvedPia {
  readonly piaMonthly: number | null;
  /** A remark on the amount, or the reason why there is none. */
  readonly warning: string | null;
  /** How the amount was computed from earnings. Null if it was not. */
  readonly detail: PiaFromEarningsResult | null;
}

/** A person's monthly benefit at full retirement age, as entered or computed from the earnings. */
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

/** The settings for computing a benefit from earnings in dollars of the plan's first year. */
export function piaAsOfPlan({ assumptions }: Plan, startYear: number): PiaAsOf {
  return { startYear, colaAssumptionPct: socialSecurityColaAssumptionPct(assumptions) };
}
