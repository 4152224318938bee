import { dobYear, stateResidencySegmentsForYear } from '../../model/household.ts';
import { componentScale, indexingScaleFor } from '../../params/indexing.ts';
import { packForYear } from '../../params/packForYear.ts';
import { type FilingStatus, taxParameterFilingStatus } from '../../tax/filingStatus.ts';
import { LATEST_STATE_PACK_YEAR } from '../../tax/stateTax/records/statePackYear.ts';
import type { RunState } from '../annualPass/runState.ts';
import type { PersonYear, RunFacts, YearOfRun } from '../annualPass/yearFacts.ts';
import { openSpousalOwnership } from './spousalOwnership.ts';

/** A year as it opens, before anything moves. */
export function openYearFacts(run: RunFacts, state: RunState, year: number): YearOfRun {
  const { plan, inflFactorFrom } = run;
  const peopleStates = plan.household.people.map((person): PersonYear => {
    const ageAttained = year - dobYear(person.dob);
    const lifeAge = run.lifeAgeOf(person);
    return { personId: person.id, ageAttained, alive: ageAttained <= lifeAge, lifeAge };
  });
  const aliveCount = peopleStates.filter(({ alive }) => alive).length;
  const filingStatusForYear = filingStatusFor(run, year, aliveCount);
  const lookup = packForYear(year);
  return {
    ...run,
    year,
    peopleStates,
    stateOf: (personId) => {
      const state = peopleStates.find((person) => person.personId === personId);
      if (state === undefined) throw new Error(`"${personId}" is nobody of the household`);
      return state;
    },
    anyAlive: aliveCount > 0,
    aliveCount,
    filingStatusForYear,
    taxFilingStatusForYear: taxParameterFilingStatus(filingStatusForYear),
    stateResidency: stateResidencySegmentsForYear(plan.household, year),
    pack: lookup.pack,
    limitGrowth: componentScale(lookup, 'irsRetirementPlanLimits', year, inflFactorFrom),
    incomeTaxGrowth: componentScale(lookup, 'irsIncomeTax', year, inflFactorFrom),
    stateIndexingGrowth: indexingScaleFor(
      LATEST_STATE_PACK_YEAR,
      year,
      inflFactorFrom,
      LATEST_STATE_PACK_YEAR,
    ),
    inflFactor: inflFactorFrom(run.startYear, year),
    startOfYearPositionalBalances: state.balances.map(({ balance }) => balance),
    startOfYearBalance: new Map(
      run.annualIdKeyedBalances.map(({ account, balance }) => [account.id, balance]),
    ),
    startOfYearAnnuityContractValue: new Map(state.annuityContractValue),
    electionYearAccountIds: openSpousalOwnership(run, state, year),
  };
}

/** The filing status of a year. In the year of a spouse's death, a couple still files jointly. */
export function filingStatusFor(
  run: Pick<RunFacts, 'plan' | 'lifeAgeOf'>,
  year: number,
  aliveCount: number,
): FilingStatus {
  const { filingStatus, hasQualifyingDependent } = run.plan.household;
  if (filingStatus !== 'marriedFilingJointly') return filingStatus;
  if (aliveCount >= 2) return 'marriedFilingJointly';
  return hasQualifyingDependent && isRecentlyWidowed(run, year, aliveCount)
    ? 'qualifyingSurvivingSpouse'
    : 'single';
}

/**
 * For how many years after a death the law lets a surviving spouse keep some of a couple's tax
 * benefits.
 */
const YEARS_OF_RELIEF = 2;

/**
 * Whether a couple that filed jointly has one survivor, whose spouse died in one of the two years
 * before `year`.
 */
export function isRecentlyWidowed(
  { plan, lifeAgeOf }: Pick<RunFacts, 'plan' | 'lifeAgeOf'>,
  year: number,
  aliveCount: number,
): boolean {
  const { filingStatus, people } = plan.household;
  if (filingStatus !== 'marriedFilingJointly' || people.length !== 2 || aliveCount !== 1) {
    return false;
  }
  const firstDeath = Math.min(...people.map((person) => dobYear(person.dob) + lifeAgeOf(person)));
  return year > firstDeath && year <= firstDeath + YEARS_OF_RELIEF;
}
