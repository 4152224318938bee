/*
 * Builds the scenarios that fill conversions up to a target, convert a fixed amount each year, or
 * convert nothing. The first two check the request, then the window against the horizon and the
 * accounts, and only then project the edited plan. Each of the three relies on the same test in
 * the end: a strategy counts only if the projected conversions differ from those of the same plan
 * without a strategy.
 */
import { groupedNumber } from '#engine/foundation/groupedNumber.ts';
import { householdPlanningHorizonYear } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { type RothConversionStrategy, yearsConvertedByName } from '#engine/model/strategies.ts';
import type { LeverRequests } from './definitions.ts';
import { firstIssue, validateCalendarYear, validateNumber } from './inputChecks.ts';
import { type LeverBuild, type LeverOutcome, refused } from './leverBuild.ts';
import { differsInSomeYear, type ProjectedYears } from './projectedYears.ts';
import {
  hasRothConversionSources,
  hasRothDestination,
  supportedRothBracketTargets,
  supportedRothIrmaaTiers,
} from './rothAvailability.ts';

type RothTarget = LeverRequests['rothTarget'];

export function buildRothTargetLever(build: LeverBuild<'rothTarget'>): LeverOutcome {
  const { plan, request, yearsOf } = build;
  const { target, targetValue, startYear, endYear } = request;
  // The window is examined only if the single values have no issue, because it compares the years
  // with each other and with the projection.
  const issue =
    firstIssue(
      validateCalendarYear(startYear, 'Roth target start year'),
      validateCalendarYear(endYear, 'Roth target end year'),
      targetIssue(request),
    ) ?? windowIssue('Roth target', build);
  if (issue !== null) return refused(issue);
  const edited = withStrategy(plan, {
    mode: 'fillToTarget',
    target,
    targetValue,
    startYear,
    endYear,
  });
  // A target can be valid and still leave no room in any year, which shows only in the projection
  // of the edited plan.
  if (!strategyConverts(edited, yearsOf)) {
    return refused(
      replacedIssue(build) ??
        'No target year has positive Roth conversion headroom under the requested ceiling.',
    );
  }
  return {
    ok: true,
    name: `Roth target: ${targetName(request)}, ${startYear}–${endYear}`,
    edited,
  };
}

export function buildRothScheduleLever(build: LeverBuild<'rothSchedule'>): LeverOutcome {
  const { plan, request, yearsOf } = build;
  const { annualAmount, startYear, endYear } = request;
  const issue =
    firstIssue(
      validateCalendarYear(startYear, 'Roth schedule start year'),
      validateCalendarYear(endYear, 'Roth schedule end year'),
      validateNumber(annualAmount, 'Annual Roth conversion', { exclusiveMin: 0 }),
    ) ?? windowIssue('Roth schedule', build);
  if (issue !== null) return refused(issue);
  // One entry for each year, both ends included: 2030 to 2032 gives three entries of the same
  // amount. The window check has already ruled out an end before the start.
  const conversions = Array.from({ length: endYear - startYear + 1 }, (_, index) => ({
    year: startYear + index,
    amount: annualAmount,
  }));
  const edited = withStrategy(plan, { mode: 'manual', conversions });
  if (!strategyConverts(edited, yearsOf)) {
    return refused(
      replacedIssue(build) ??
        'No requested year produces a Roth conversion from the projected source balances.',
    );
  }
  return {
    ok: true,
    name: `${groupedNumber(annualAmount)} Roth conversion, ${startYear}–${endYear}`,
    edited,
  };
}

export function buildRothNoneLever({ plan, yearsOf }: LeverBuild<'rothNone'>): LeverOutcome {
  // Tests the plan as it stands, since there is something to remove only if its present strategy
  // converts. A plan whose mode is already `none` is refused here.
  if (!strategyConverts(plan, yearsOf)) {
    return refused('No Roth conversion opportunity is active during the projection.');
  }
  return { ok: true, name: 'No Roth conversions', edited: withStrategy(plan, { mode: 'none' }) };
}

/**
 * Checks the target value by the kind of target: the ACA cliff must come without one, the others
 * need one. Bracket rates and surcharge tiers have to exist in each year of the window, so a tier
 * that a single year lacks is refused.
 */
function targetIssue({ target, targetValue, startYear, endYear }: RothTarget): string | null {
  if (target === 'acaCliff') {
    return targetValue === null ? null : 'ACA-cliff targets do not take a target value.';
  }
  if (targetValue === null) return 'This Roth target requires a target value.';
  switch (target) {
    case 'topOfBracket':
      return supportedRothBracketTargets(startYear, endYear).includes(targetValue)
        ? null
        : 'Roth bracket target must be a supported non-top federal bracket rate.';
    case 'irmaaTier':
      return supportedRothIrmaaTiers(startYear, endYear).includes(targetValue)
        ? null
        : 'Roth IRMAA target must be an available surcharge tier.';
    case 'fixedMagi':
      return validateNumber(targetValue, 'Fixed MAGI target', { exclusiveMin: 0 });
  }
}

function targetName({ target, targetValue }: RothTarget): string {
  switch (target) {
    case 'topOfBracket':
      return `${targetValue}% federal bracket`;
    case 'irmaaTier':
      return `IRMAA tier ${targetValue}`;
    case 'acaCliff':
      return 'ACA credit cliff';
    case 'fixedMagi':
      // The fallback only satisfies the type: a target without a value has been refused by
      // `targetIssue` before the name is made.
      return `fixed MAGI ${groupedNumber(targetValue ?? 0)}`;
  }
}

/**
 * Says why no conversion is possible in any year of the window, judging by its years and the plan's
 * accounts. Null if one may be possible.
 */
function windowIssue(
  label: string,
  { plan, request, context, yearsOf }: LeverBuild<'rothTarget' | 'rothSchedule'>,
): string | null {
  const { startYear, endYear } = request;
  const horizon = householdPlanningHorizonYear(plan);
  if (startYear > endYear) return `${label} start year must be on or before its end year.`;
  if (endYear < context.startYear || startYear > horizon) {
    return `${label} window must overlap the household projection.`;
  }
  // Cuts the window to the projected years before looking for sources. With a projection from 2026
  // to 2060, a window of 2020 to 2030 is examined as 2026 to 2030, so an account that was
  // convertible only in 2022 does not count.
  const firstYear = Math.max(startYear, context.startYear);
  if (!hasRothConversionSources(plan, firstYear, Math.min(endYear, horizon), yearsOf)) {
    return 'Add a funded traditional account before modeling Roth conversions.';
  }
  return hasRothDestination(plan)
    ? null
    : 'Add a Roth destination account before modeling Roth conversions.';
}

/**
 * Says that the plan already has recorded conversions for the whole window. Null if a year of the
 * window has none.
 */
function replacedIssue({
  plan,
  request: { startYear, endYear },
}: LeverBuild<'rothTarget' | 'rothSchedule'>): string | null {
  const recorded = yearsConvertedByName(plan.strategies);
  // A single year without a recorded conversion is enough to return null, and the caller then
  // gives its own reason instead.
  for (let year = startYear; year <= endYear; year++) if (!recorded.has(year)) return null;
  return 'The plan already records its Roth conversions for these years.';
}

function withStrategy(plan: Plan, rothConversion: RothConversionStrategy): Plan {
  return { ...plan, strategies: { ...plan.strategies, rothConversion } };
}

/**
 * Whether the plan's conversion strategy converts anything. Recorded conversions do not count: they
 * happen without a strategy, and replace it in their years.
 */
function strategyConverts(plan: Plan, yearsOf: ProjectedYears): boolean {
  // Everything but the strategy is equal in both plans, so recorded conversions appear on both
  // sides and cancel out. If a projection fails and yields no years, there is no difference to
  // find and the strategy counts as converting nothing.
  const without = withStrategy(plan, { mode: 'none' });
  return differsInSomeYear(yearsOf(plan), yearsOf(without), ({ rothConversion }) => rothConversion);
}
