import type { MonthComposition } from './composeMonth.ts';
import { ssdiMonthsInYear } from './disability.ts';
import type { StreamClaim } from './yearClaims.ts';
import type { YearSites } from './yearSites.ts';

/** What one Social Security stream of the plan pays in a year. */
export interface SocialSecurityStreamRow {
  readonly personId: string;
  readonly streamId: string;
  readonly source: 'own-retirement' | 'ssdi' | 'spousal' | 'survivor' | 'none';
  readonly annualAmount: number;
  /** The amount without the earnings test, and without a suspension for work. */
  readonly preWithholdingAnnual: number;
  readonly claimInForce: boolean;
  /**
   * Whether benefits on a present or late spouse's record would be paid through this stream. Also
   * true if there are no such benefits.
   */
  readonly isSpousalSurvivorGateStream: boolean;
}

/**
 * Factors that turn a benefit in dollars of the plan's first year into what is paid in the
 * calculated year.
 */
export interface YearFactors {
  readonly ssColaFactor: number;
  readonly ssHaircutFactor: number;
}

/**
 * `paidShare` returns the fraction of a month's benefit that the person at a place in the household
 * is really paid. Null if everything is paid.
 */
export function streamRow(
  claim: StreamClaim,
  sites: YearSites,
  composed: (month: number) => MonthComposition,
  paidShare: ((position: number, month: number) => number) | null,
  factors: YearFactors,
): SocialSecurityStreamRow {
  const { stream, person, schedule } = claim;
  const ownSite = sites.own.findIndex((site) => site.claim === claim);
  let auxiliarySource: 'spousal' | 'survivor' | null = null;
  const due = MONTHS.map((month) => {
    const { arrangements, siteDue } = composed(month);
    const arrangement = arrangements[person.position];
    if (arrangement?.auxiliary?.payingStreamId !== stream.id) return siteDue[ownSite] ?? 0;
    auxiliarySource = arrangement.auxiliary.kind === 'survivor' ? 'survivor' : 'spousal';
    return arrangement.total;
  });
  const preWithholdingAnnual = runsProduct(due, factors);
  const claimInForce = person.alive && (ownSite !== -1 || auxiliarySource !== null);
  const disabled = schedule !== null && ssdiMonthsInYear(schedule, sites.year).disability > 0;
  return {
    personId: person.id,
    streamId: stream.id,
    source: auxiliarySource ?? (claimInForce ? (disabled ? 'ssdi' : 'own-retirement') : 'none'),
    annualAmount:
      paidShare === null
        ? preWithholdingAnnual
        : runsProduct(
            due.map((amount, month) => amount * paidShare(person.position, month)),
            factors,
          ),
    preWithholdingAnnual,
    claimInForce,
    isSpousalSurvivorGateStream: sites.gates[person.position] === claim,
  };
}

export const MONTHS = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11] as const;

/**
 * The sum of a year's months. Equal months in a row are multiplied instead of added, so that twelve
 * of them are exactly twelve times one.
 */
export function runsProduct(
  monthly: readonly number[],
  { ssColaFactor, ssHaircutFactor }: YearFactors,
): number {
  let sum = 0;
  let start = 0;
  for (let month = 1; month <= monthly.length; month += 1) {
    const amount = monthly[start] ?? 0;
    if (month < monthly.length && monthly[month] === amount) continue;
    if (amount !== 0) sum += amount * (month - start) * ssColaFactor * ssHaircutFactor;
    start = month;
  }
  return sum;
}
