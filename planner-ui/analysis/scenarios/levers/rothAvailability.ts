import {
  isConvertibleToRoth,
  rothConversionSourceContextForPerson,
} from '#engine/ira/convertibleToRoth.ts';
import { isLogicalBalanceAccount } from '#engine/model/accountIdentity.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { publishedBracketRatesPct } from '#engine/params/bracketRates.ts';
import { packForYear } from '#engine/params/packForYear.ts';
import { validateCalendarYear } from './inputChecks.ts';
import { holdsProjectedAssets, type ProjectedYears } from './projectedYears.ts';

/** Federal tax rates, ascending, whose bracket can be filled in every year of the window. */
export function supportedRothBracketTargets(startYear: number, endYear = startYear): number[] {
  const [first = [], ...others] = yearsOfWindow(startYear, endYear).map(
    // The top bracket has no upper end to fill up to.
    (year) => publishedBracketRatesPct(year).slice(0, -1),
  );
  return first.filter((rate) => others.every((rates) => rates.includes(rate)));
}

/** The tiers of Medicare's surcharge that every year of a window has. */
export function supportedRothIrmaaTiers(startYear: number, endYear = startYear): number[] {
  const counts = yearsOfWindow(startYear, endYear).map(
    (year) => packForYear(year).pack.medicare.irmaaTiers.length,
  );
  const length = counts.length === 0 ? 0 : Math.min(...counts);
  return Array.from({ length }, (_, index) => index + 1);
}

/** Whether some account that ever holds money can be converted in a year of the window. */
export function hasRothConversionSources(
  plan: Plan,
  startYear: number,
  endYear: number,
  yearsOf: ProjectedYears,
): boolean {
  const { people } = plan.household;
  return plan.accounts.some((account) => {
    if (!isLogicalBalanceAccount(account)) return false;
    const owner = people.find(({ id }) => id === account.ownerPersonId);
    return (
      yearsOfWindow(startYear, endYear).some((year) =>
        isConvertibleToRoth(account, rothConversionSourceContextForPerson(owner, year)),
      ) && holdsProjectedAssets(account, plan, yearsOf)
    );
  });
}

export function hasRothDestination({ accounts }: Plan): boolean {
  return accounts.some((account) => account.type === 'roth' && account.kind === 'ira');
}

function yearsOfWindow(startYear: number, endYear: number): number[] {
  const isWindow =
    validateCalendarYear(startYear, 'Start year') === null &&
    validateCalendarYear(endYear, 'End year') === null &&
    startYear <= endYear;
  return isWindow
    ? Array.from({ length: endYear - startYear + 1 }, (_, index) => startYear + index)
    : [];
}
