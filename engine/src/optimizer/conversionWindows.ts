import type { DecisionContext } from '../decisions/evaluateCandidate.ts';
import type { Account } from '../model/accounts.ts';
import { dobYear } from '../model/household.ts';
import type { Plan } from '../model/planSchema.ts';
import { rmdStartAgeForBirthYear } from '../params/lookups.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import type { YearResult } from '../projection/yearResult.ts';

/** The years before an event that may raise income. Converting may cost less in them than later. */
export interface ConversionWindow {
  /** The first year after the window. */
  readonly year: number;
  /** Ends the label of a candidate that converts until the end of the window. */
  readonly suffix: string;
}

/** The suffix for each event that ends a window. */
export const WINDOW_SUFFIXES = {
  firstDraw: (year: number) => `while cash and taxable cover spending (through ${year - 1})`,
  claim: (year: number) => `until Social Security starts (${year})`,
  requiredDistribution: (year: number) => `until RMDs begin (${year})`,
};

/** Few, because each window is tried at several tax rates. */
const MAX_WINDOWS = 5;

/**
 * The household's windows in the order in which they end, at most `MAX_WINDOWS`. If several events
 * fall into a year, the suffix names only one of them.
 */
export function conversionWindowBoundaries(
  { plan, baselineResult }: DecisionContext,
  startYear: number,
  endYear: number,
): ConversionWindow[] {
  const suffixes = new Map<number, string>();
  const open = (year: number | undefined, suffixOf: (year: number) => string) => {
    const isWithin = year !== undefined && year > startYear && year <= endYear;
    if (isWithin && !suffixes.has(year)) suffixes.set(year, suffixOf(year));
  };
  open(firstTraditionalDrawYear(plan, baselineResult), WINDOW_SUFFIXES.firstDraw);
  const { people } = plan.household;
  for (const income of plan.incomes) {
    if (income.type !== 'socialSecurity') continue;
    const person = people.find(({ id }) => id === income.personId);
    if (person) open(dobYear(person.dob) + income.claimAge.years, WINDOW_SUFFIXES.claim);
  }
  if (plan.accounts.some((account) => isTraditional(account) && account.inherited === undefined)) {
    for (const { dob } of people) {
      const birthYear = dobYear(dob);
      const year = birthYear + rmdStartAgeForBirthYear(birthYear);
      open(year, WINDOW_SUFFIXES.requiredDistribution);
    }
  }
  return Array.from(suffixes, ([year, suffix]) => ({ year, suffix }))
    .sort((a, b) => a.year - b.year)
    .slice(0, MAX_WINDOWS);
}

const isTraditional = (account: Account) => account.type === 'traditional';

/**
 * The first year that withdraws from pre-tax accounts. Required distributions and planned
 * withdrawals do not count.
 */
function firstTraditionalDrawYear(
  { accounts }: Plan,
  { years }: ProjectionResult,
): number | undefined {
  const ids = new Set(accounts.filter(isTraditional).map(({ id }) => id));
  const inheritedDraw = ({ retirementRuntimeSource }: YearResult) =>
    retirementRuntimeSource.runtimeOccurrences
      .filter(
        ({ kind, sourceAccountId }) => kind === 'inheritedIraRmd' && ids.has(sourceAccountId ?? ''),
      )
      .reduce((sum, { grossAmountPlanDollars }) => sum + grossAmountPlanDollars, 0);
  return years.find((year) => year.withdrawals.traditional - year.rmd - inheritedDraw(year) > 1)
    ?.year;
}
