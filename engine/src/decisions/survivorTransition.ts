import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS as TOLERANCE } from '../model/exactCents.ts';
import { dobYear, lastYearAlive } from '../model/household.ts';
import type { Plan } from '../model/planSchema.ts';
import type { SimulateOptions } from '../projection/simulate/simulateOptions.ts';
import { type ProjectionResult, simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { summarizeProjection } from '../projection/summary.ts';
import type { YearResult } from '../projection/yearResult.ts';
import type { FilingStatus } from '../tax/filingStatus.ts';
import type { TaxCalculator } from '../tax/taxCalculator.ts';
import { type LeverYear, leverYears } from './conversionLever.ts';

export interface SurvivorTransitionOptions {
  readonly startYear: number;
  readonly taxCalculator: TaxCalculator;
  readonly deathAges?: readonly number[];
  /** Receives how many deaths have been looked at. */
  readonly onProgress?: (completed: number) => void;
}

export interface SurvivorTransition {
  /** Whether the household is a couple that files jointly. */
  readonly eligible: boolean;
  /** Sorted by the person who dies first, in household order, and then by age. */
  readonly rows: readonly SurvivorTimingRow[];
  /** How many deaths could not be projected. */
  readonly failedTimings: number;
}

/** What one spouse's earlier death changes for the other. Amounts are in dollars of their year. */
export interface SurvivorTimingRow {
  readonly deceasedPersonId: string;
  readonly deathAge: number;
  /** The last year in which both are alive. */
  readonly deathYear: number;
  readonly endYear: number;
  readonly filingTimeline: readonly FilingSegment[];
  readonly lastJointYear: YearSnapshot;
  readonly firstSurvivorYear: YearSnapshot;
  readonly ssBeforeDeath: number;
  readonly ssAfterDeath: number;
  /** The years in which Form SSA-44 can lower the survivor's Medicare surcharge. */
  readonly irmaaYears: readonly IrmaaReliefYear[];
  /**
   * The Medicare premiums that the form saves over the whole projection. `ssa44ReliefYearSavings`
   * counts only the years in which it can lower the surcharge.
   */
  readonly ssa44PremiumSavings: number;
  readonly ssa44ReliefYearSavings: number;
  readonly survivorShortfallYears: number;
  readonly minSurvivorInvestable: number;
  readonly baseEndingAfterTaxEstate: number;
  readonly baseLifetimeTax: number;
  readonly conversionLever: ConversionLever;
}

export interface FilingSegment {
  readonly fromYear: number;
  readonly toYear: number;
  readonly status: FilingStatus;
}

export type YearSnapshot = Pick<
  YearResult,
  'year' | 'magi' | 'tax' | 'requiredShortfall' | 'filingStatus'
>;

interface IrmaaReliefYear {
  readonly year: number;
  readonly tierWithoutSsa44: number;
  readonly tierWithSsa44: number;
}

/** What additional conversions up to the year of death would have changed. */
interface ConversionLever {
  readonly estateDelta: number;
  readonly lifetimeTaxDelta: number;
  readonly years: readonly LeverYear[];
}

export const SURVIVOR_DEATH_AGES: readonly number[] = [70, 75, 80, 85, 90];
export const SURVIVOR_LEVER_BRACKET_PCT = 12;

export const isJointCouple = ({ household }: Pick<Plan, 'household'>): boolean =>
  household.filingStatus === 'marriedFilingJointly' && household.people.length === 2;

/** Projects a couple's plan with earlier deaths of either spouse. */
export function survivorTransitionAnalysis(
  plan: Plan,
  { onProgress, ...options }: SurvivorTransitionOptions,
): SurvivorTransition {
  const rows: SurvivorTimingRow[] = [];
  let failedTimings = 0;
  survivorTimings(plan, options).forEach((timing, place) => {
    try {
      rows.push(...timingRow(plan, timing, options));
    } catch {
      failedTimings += 1;
    }
    onProgress?.(place + 1);
  });
  return { eligible: isJointCouple(plan), rows, failedTimings };
}

export interface SurvivorTiming {
  readonly personId: string;
  readonly deathAge: number;
  readonly deathYear: number;
}

/** Deaths earlier than planned that leave somebody behind. */
export function survivorTimings(
  plan: Plan,
  {
    startYear,
    deathAges = SURVIVOR_DEATH_AGES,
  }: Pick<SurvivorTransitionOptions, 'startYear' | 'deathAges'>,
): SurvivorTiming[] {
  const { people } = plan.household;
  if (!isJointCouple(plan)) return [];
  return people.flatMap((person) => {
    const born = dobYear(person.dob);
    const left = people.filter((other) => other !== person).map(lastYearAlive);
    return deathAges
      .map((deathAge) => ({ personId: person.id, deathAge, deathYear: born + deathAge }))
      .filter(
        ({ deathYear }) =>
          deathYear >= startYear &&
          deathYear < lastYearAlive(person) &&
          deathYear < Math.max(...left),
      );
  });
}

/** The row for one death. Empty if the projection has no year after it. */
function timingRow(
  plan: Plan,
  { personId, deathAge, deathYear }: SurvivorTiming,
  { startYear, taxCalculator }: SurvivorTransitionOptions,
): SurvivorTimingRow[] {
  const options: SimulateOptions = {
    startYear,
    taxCalculator,
    deathAgeByPersonId: { [personId]: deathAge },
  };
  const withoutRelief = simulatePlan(withSurvivorSsa44(plan, false), options);
  const withRelief = simulatePlan(withSurvivorSsa44(plan, true), options);
  const plansRelief = plan.expenses.healthcare.ssa44?.survivorYears === true;
  const base = plansRelief ? withRelief : withoutRelief;
  const lastJoint = yearOf(base, deathYear);
  const firstSurvivor = yearOf(base, deathYear + 1);
  if (!lastJoint || !firstSurvivor) return [];

  const lever = simulatePlan(plan, {
    ...options,
    additionalBracketFill: {
      bracketPct: SURVIVOR_LEVER_BRACKET_PCT,
      startYear,
      endYear: deathYear,
    },
  });
  const summaryOf = (result: ProjectionResult) =>
    summarizeProjection(plan, result, { conversionFreeRun: null });
  const baseSummary = summaryOf(base);
  const leverSummary = summaryOf(lever);
  const survivorYears = base.years.filter(
    (result) => result.year > deathYear && isAnybodyAlive(result),
  );
  const reliefYears = [deathYear + 1, deathYear + 2];
  return [
    {
      deceasedPersonId: personId,
      deathAge,
      deathYear,
      endYear: base.endYear,
      // After both have died, the projection may go on until the planning age of the one who died
      // first.
      filingTimeline: filingTimeline({ years: base.years.filter(isAnybodyAlive) }),
      lastJointYear: snapshotOf(lastJoint),
      firstSurvivorYear: snapshotOf(firstSurvivor),
      ssBeforeDeath: lastJoint.incomes.socialSecurity,
      ssAfterDeath: firstSurvivor.incomes.socialSecurity,
      irmaaYears: reliefYears.flatMap((year) => {
        const [without, relieved] = [withoutRelief, withRelief].map((run) => yearOf(run, year));
        if (!without || !relieved) return [];
        const [tierWithoutSsa44, tierWithSsa44] = [without.irmaaTier, relieved.irmaaTier];
        return [{ year, tierWithoutSsa44, tierWithSsa44 }];
      }),
      ssa44PremiumSavings: premiumsOf(withoutRelief) - premiumsOf(withRelief),
      ssa44ReliefYearSavings:
        premiumsOf(withoutRelief, reliefYears) - premiumsOf(withRelief, reliefYears),
      survivorShortfallYears: survivorYears.filter(
        ({ requiredShortfall }) => requiredShortfall > TOLERANCE,
      ).length,
      minSurvivorInvestable:
        survivorYears.length === 0
          ? 0
          : Math.min(...survivorYears.map(({ investableTotal }) => investableTotal)),
      baseEndingAfterTaxEstate: baseSummary.endingAfterTaxEstate,
      baseLifetimeTax: baseSummary.lifetimeTaxesAndPenalties,
      conversionLever: {
        estateDelta: leverSummary.endingAfterTaxEstate - baseSummary.endingAfterTaxEstate,
        lifetimeTaxDelta:
          leverSummary.lifetimeTaxesAndPenalties - baseSummary.lifetimeTaxesAndPenalties,
        years: leverYears(lever),
      },
    },
  ];
}

function withSurvivorSsa44(plan: Plan, survivorYears: boolean): Plan {
  const { healthcare } = plan.expenses;
  const retirementYears = healthcare.ssa44?.retirementYears ?? false;
  return {
    ...plan,
    expenses: {
      ...plan.expenses,
      healthcare: { ...healthcare, ssa44: { survivorYears, retirementYears } },
    },
  };
}

const yearOf = ({ years }: ProjectionResult, wanted: number): YearResult | undefined =>
  years.find(({ year }) => year === wanted);

const isAnybodyAlive = ({ people }: YearResult): boolean => people.some(({ alive }) => alive);

/** Merges consecutive years with the same filing status. */
export function filingTimeline({ years }: Pick<ProjectionResult, 'years'>): FilingSegment[] {
  const segments: { fromYear: number; toYear: number; status: FilingStatus }[] = [];
  for (const { year, filingStatus: status } of years) {
    const last = segments.at(-1);
    if (last?.status === status) last.toYear = year;
    else segments.push({ fromYear: year, toYear: year, status });
  }
  return segments;
}

const snapshotOf = ({ year, magi, tax, requiredShortfall, filingStatus }: YearResult) => ({
  year,
  magi,
  tax,
  requiredShortfall,
  filingStatus,
});

/** The Medicare premiums of the `wanted` years, or of all years. */
const premiumsOf = ({ years }: ProjectionResult, wanted?: readonly number[]): number =>
  years
    .filter(({ year }) => wanted?.includes(year) ?? true)
    .reduce((sum, { medicarePremiums }) => sum + medicarePremiums, 0);
