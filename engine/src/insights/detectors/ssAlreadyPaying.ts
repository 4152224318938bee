import { dobYear } from '../../model/household.ts';
import { packForYear } from '../../params/packForYear.ts';
import { resolvedPias } from '../../projection/simulate/runFacts.ts';
import { socialSecurityYear } from '../../socialSecurity/socialSecurityYear.ts';
import type { SocialSecurityStreamRow } from '../../socialSecurity/streamRows.ts';
import type { DetectorContext } from '../card.ts';
import { MIN_VISIBLE_CENT } from './thresholds.ts';

/**
 * The Social Security streams that paid already in the year before the projection. A spousal or
 * survivor benefit counts as new if the stream paid another kind of benefit in that year.
 */
export function streamsPayingAtHorizonStart({ plan, projection }: DetectorContext): Set<string> {
  const { people } = plan.household;
  const { startYear, result } = projection;
  const year = startYear - 1;
  const { socialSecurityStreams } = socialSecurityYear({
    year,
    incomes: plan.incomes,
    people,
    stateOf: (personId) => {
      const person = people.find(({ id }) => id === personId);
      const lifeAge = person?.longevity.planningAge ?? 0;
      return { alive: year - dobYear(person?.dob ?? '') <= lifeAge, lifeAge };
    },
    resolvedPiaByStreamId: resolvedPias(plan, startYear),
    // Leaves out wages: they could only withhold a benefit, which counts as claimed all the same.
    wagesByPerson: NOTHING,
    withheldMonthsByPerson: NOTHING,
    withheldSurvivorMonthsBySource: NOTHING,
    withheldSpouseMonthsBySource: NOTHING,
    pack: packForYear(year).pack,
    limitGrowth: 1,
    ssColaFactor: 1,
    ssHaircutFactor: 1,
  });
  const before = new Map(socialSecurityStreams.map((row) => [row.streamId, row]));
  const first = result.years[0]?.socialSecurityStreams ?? [];
  return new Set(
    first
      .filter((row) => {
        const earlier = before.get(row.streamId);
        return earlier !== undefined && isPaying(earlier) && isSameBenefit(row, earlier);
      })
      .map(({ streamId }) => streamId),
  );
}

const NOTHING: ReadonlyMap<string, number> = new Map();

/** Whether a benefit is claimed and pays something, or would if work did not withhold it. */
export function isPaying({
  claimInForce,
  annualAmount,
  preWithholdingAnnual,
}: SocialSecurityStreamRow): boolean {
  return (
    claimInForce &&
    (isVisiblePositiveAmount(annualAmount) || isVisiblePositiveAmount(preWithholdingAnnual))
  );
}

export function isVisiblePositiveAmount(amount: number): boolean {
  return amount >= MIN_VISIBLE_CENT;
}

function isSameBenefit(
  { source }: SocialSecurityStreamRow,
  earlier: SocialSecurityStreamRow,
): boolean {
  return (source !== 'spousal' && source !== 'survivor') || source === earlier.source;
}
