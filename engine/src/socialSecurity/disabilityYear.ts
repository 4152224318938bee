import type { Arrangement, MonthComposition } from './composeMonth.ts';
import { inSsdiWindow, ssdiMonthsInYear, ssdiSuspendedBySga } from './disability.ts';
import { MONTHS, runsProduct, type YearFactors } from './streamRows.ts';
import type { YearSites } from './yearSites.ts';

/**
 * The people whose disability benefit is suspended for the whole year, because their work was
 * substantial. In the year in which a person reaches full retirement age, nothing is suspended.
 */
export function suspendedInYear(
  { year, own }: YearSites,
  wagesByPerson: ReadonlyMap<string, number>,
  annualSgaLimit: number,
): ReadonlySet<string> {
  const suspended = new Set<string>();
  for (const { claim, kind } of own) {
    const { person, schedule } = claim;
    if (kind !== 'ssdi' || schedule === null || !person.alive) continue;
    const works = ssdiSuspendedBySga(wagesByPerson.get(person.id) ?? 0, annualSgaLimit);
    if (works && inSsdiWindow(ssdiMonthsInYear(schedule, year))) suspended.add(person.id);
  }
  return suspended;
}

/**
 * What is left to pay: a suspended worker's own benefit stops, and with it the spouse's benefit on
 * that record.
 */
export function withoutSuspended(
  composition: MonthComposition,
  { people }: YearSites,
  suspended: ReadonlySet<string>,
): MonthComposition {
  const arrangements = composition.arrangements.map((arrangement, position) => {
    const id = people[position]?.id;
    if (arrangement === null || id === undefined) return arrangement;
    return withoutWorker(suspended.has(id) ? withoutOwnPart(arrangement) : arrangement, suspended);
  });
  return { ...composition, arrangements };
}

function withoutOwnPart({ total, ownPart, auxiliary }: Arrangement): Arrangement {
  return { total: total - ownPart, ownPart: 0, auxiliary };
}

function withoutWorker(arrangement: Arrangement, suspended: ReadonlySet<string>): Arrangement {
  const { ownPart, auxiliary } = arrangement;
  if (auxiliary?.workerId == null || !suspended.has(auxiliary.workerId)) return arrangement;
  return { total: ownPart, ownPart, auxiliary: null };
}

/**
 * The disability benefits paid in a year on the workers' own records. At full retirement age, they
 * become retirement benefits.
 */
export function ssdiPaidInYear(
  { year, people, own }: YearSites,
  payable: (month: number) => MonthComposition,
  factors: YearFactors,
): number {
  let paid = 0;
  people.forEach((person, position) => {
    const site = own.find(({ claim, kind }) => kind === 'ssdi' && claim.person === person);
    const schedule = site?.claim.schedule;
    if (schedule == null || !person.alive) return;
    const { firstPayableMonthIndex, fraMonthIndex } = schedule;
    const months = MONTHS.map((month) => {
      const at = year * 12 + month;
      const disabled = at >= firstPayableMonthIndex && at < fraMonthIndex;
      return disabled ? (payable(month).arrangements[position]?.ownPart ?? 0) : 0;
    });
    paid += runsProduct(months, factors);
  });
  return paid;
}
