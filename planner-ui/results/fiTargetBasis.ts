/*
 * Gathers what a projection's FI target rests on, and words it for readers. `fiTargetBasisFacts`
 * comes first and replaces person ids with names; the sentence, the phrase for the year reached
 * and the coast-FIRE horizon then need only its result. The wording names people only in
 * households of more than one.
 */
import type { Plan } from '#engine/model/plan.ts';
import {
  householdRetirementClause,
  notRetiringClause,
} from '#engine/projection/householdRetirementClause.ts';
import type { FiBasis, ProjectionSummary } from '#engine/projection/summary.ts';
import { joinNatural } from '../explain/yearLists.ts';

type NotRetiring = FiBasis['notRetiring'][number];

/** What the target of financial independence (FI) rests on, with the names of those concerned. */
export interface FiTargetBasisFacts
  extends Pick<
    FiBasis,
    'spendingYear' | 'spendingSource' | 'retirementYear' | 'retirementRule' | 'personLastYearAlive'
  > {
  /**
   * In percent: 4 means 4%.
   */
  readonly withdrawalRatePct: number;
  readonly personName: string | null;
  readonly householdSize: number;
  readonly conversionExecuted: boolean;
  readonly notRetiring: readonly (Pick<NotRetiring, 'rule' | 'year' | 'lastYearAlive'> & {
    readonly personName: string | null;
  })[];
}

export function fiTargetBasisFacts(
  {
    fiBasis,
    lifetimeRothConversions,
  }: Pick<ProjectionSummary, 'fiBasis' | 'lifetimeRothConversions'>,
  { household, assumptions }: Plan,
): FiTargetBasisFacts {
  // Null both for no id and for an id that the household does not have, so the wording has one
  // case to handle.
  const nameOf = (personId: string | null) =>
    household.people.find(({ id }) => id === personId)?.name ?? null;
  // The ids are taken out before the rest is spread, so the facts carry names only.
  const { personId, notRetiring, ...basis } = fiBasis;
  // The rate falls back to 4 only if the plan sets none; a rate of 0 would be kept, as `??` passes
  // over null and undefined alone.
  return {
    ...basis,
    withdrawalRatePct: assumptions.safeWithdrawalRatePct ?? 4,
    personName: nameOf(personId),
    householdSize: household.people.length,
    conversionExecuted: lifetimeRothConversions > 0,
    notRetiring: notRetiring.map(({ personId: id, rule, year, lastYearAlive }) => ({
      personName: nameOf(id),
      rule,
      year,
      lastYearAlive,
    })),
  };
}

/** Says which year's spending the target prices, and why that year. */
export function fiTargetBasisSentence(facts: FiTargetBasisFacts): string {
  const { spendingYear: year, spendingSource, withdrawalRatePct, conversionExecuted } = facts;
  if (spendingSource === 'noRetirementInPlan') {
    return `No FI target is priced: ${whoWorksThrough(facts)} and there is no retirement year to price.`;
  }
  const rate = `${withdrawalRatePct}%`;
  // A missing year also ends here, so everything below can name the year.
  if (year === null || spendingSource === 'baseAnnual') {
    return `The FI target is your base annual spending divided by your ${rate} withdrawal rate.`;
  }
  // `whyThisYear` brings its own leading space and brackets, or is empty, so the sentence reads
  // well either way.
  const head = `The FI target is ${year}'s spending, tax and penalties${whyThisYear(facts, year)}, in today's dollars, divided by your ${rate} withdrawal rate.`;
  if (spendingSource === 'projection') return head;
  // Has to come before the choice below, whose two sentences both speak of conversions that took
  // place.
  if (!conversionExecuted) {
    return `${head} Your plan asks to convert to Roth, but no conversion goes through, so there is no conversion tax in ${year} to leave out.`;
  }
  return spendingSource === 'conversionFreeProjection'
    ? `${head} Your plan converts to Roth, and a conversion's tax, with what it costs in later years such as a higher Medicare premium, is paid once, so ${year} is priced as if you had not converted.`
    : `${head} It includes what your Roth conversions cost in ${year}.`;
}

export function whyThisYear(facts: FiTargetBasisFacts, spendingYear: number): string {
  const { retirementYear, retirementRule, personName, householdSize, notRetiring } = facts;
  if (retirementYear === null || retirementRule === null) return '';
  // Somebody living alone needs no name, and the null makes the clauses leave it out.
  const coupleName = householdSize > 1 ? personName : null;
  const everybodyRetires = notRetiring.length === 0;
  const clause = householdRetirementClause(
    { year: retirementYear, rule: retirementRule },
    coupleName,
    spendingYear,
    everybodyRetires,
  );
  // The second half explains why one person's retirement sets the year, which matters only if
  // another in the household never retires.
  if (coupleName === null || everybodyRetires) return ` (${clause})`;
  return ` (${clause}; ${whoWorksThrough(facts)}, so FI is priced on ${coupleName}'s retirement)`;
}

/** Names who does not retire within the plan, and says why. */
function whoWorksThrough({ notRetiring, householdSize }: FiTargetBasisFacts): string {
  return joinNatural(
    notRetiring.map(({ personName, ...retirement }) =>
      notRetiringClause(retirement, householdSize > 1 ? personName : null),
    ),
  );
}

/** Completes "you reach FI in ": the year, and how old somebody is then. */
export function fiReachedPhrase(
  fiYear: number,
  fiAge: number | null,
  { personName, householdSize }: FiTargetBasisFacts,
): string {
  // With Ann aged 58 in 2041, a couple reads "2041, when Ann is 58" and a single person "2041, at
  // age 58". Without an age only the year is given.
  if (fiAge === null) return String(fiYear);
  const who = householdSize > 1 && personName !== null ? `when ${personName} is` : 'at age';
  return `${fiYear}, ${who} ${fiAge}`;
}

/** By when the coast-FIRE target grows into the FI target. Null: there is no time left for it to grow. */
export function coastFireHorizonYear({
  retirementYear,
  retirementRule,
  spendingYear,
}: FiTargetBasisFacts): number | null {
  // Retiring in 2040 with spending priced for 2041 gives null, since 2040 < 2041; with both in
  // 2040 the result is 2040. A missing year counts as 0, so a missing retirement year gives null
  // too.
  const isOver = retirementRule === 'startYear' || (retirementYear ?? 0) < (spendingYear ?? 0);
  return isOver ? null : retirementYear;
}
