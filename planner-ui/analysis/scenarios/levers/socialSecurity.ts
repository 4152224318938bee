/*
 * Builds two scenarios for Social Security: one claim age for all streams that can still change,
 * and a percentage cut of benefits from some year on. The claim scenario sorts out claims already
 * made, then ages already passed, then disability streams that ignore the claim age, and edits
 * what is left. The cut scenario compares the old and new reduction in the years that pay a
 * benefit. Both refuse an edit that would leave the projected benefits as they are.
 */
import { householdPlanningHorizonYear, type Person } from '#engine/model/household.ts';
import type { ClaimAge, SocialSecurityIncome } from '#engine/model/incomes.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { socialSecurityHaircutFactor } from '#engine/socialSecurity/benefitAdjustments.ts';
import { disabilityReplacesClaimAge } from '#engine/socialSecurity/disability.ts';
import { isClaimAlreadyMade } from '#engine/socialSecurity/openClaimAges.ts';
import { ALREADY_CLAIMED_LIMITS, alreadyClaimedText } from '../../../explain/claimAgeTexts.ts';
import { subjectOf } from '../../../explain/householdTexts.ts';
import { SS_CLAIM_AGE_YEARS_BOUNDS } from '../../../planFields/fieldBounds.ts';
import { firstIssue, validateCalendarYear, validateNumber } from './inputChecks.ts';
import { type LeverBuild, type LeverOutcome, refused } from './leverBuild.ts';
import { differs, differsInSomeYear, isPositive, type ProjectedYears } from './projectedYears.ts';

/**
 * Ties an income stream to the person it belongs to. `stream` must remain the very object from the
 * plan's incomes, because `withClaimAge` finds the streams to change by identity.
 */
interface Claim {
  readonly stream: SocialSecurityIncome;
  readonly person: Person;
}

const DISABILITY_ONLY =
  'Each Social Security stream here is paid as disability, from the end of the five-month waiting period after the month and year the disability began, so its retirement claim age changes nothing. A stream whose disability date leaves no disability month before full retirement age would follow its claim age instead.';
const DISABILITY_LEFT =
  'Social Security disability streams whose claim age changes nothing are left unchanged: they are paid from the end of the five-month waiting period after the month and year the disability began. A disability stream whose date leaves no disability month before full retirement age follows its claim age and is changed like any other.';

export function buildSocialSecurityClaimLever({
  plan,
  request,
  context: { startYear },
  yearsOf,
}: LeverBuild<'socialSecurityClaim'>): LeverOutcome {
  const issue = validateNumber(request.claimAge, 'Social Security claim age', {
    integer: true,
    ...SS_CLAIM_AGE_YEARS_BOUNDS,
  });
  if (issue !== null) return refused(issue);
  const claims = claimsOf(plan);
  if (claims.length === 0) {
    return refused('Add a Social Security income stream before changing claim age.');
  }
  // Requests are in whole years, so a stream now claimed at 67 years and 6 months does change if
  // 67 is requested.
  const claimAge: ClaimAge = { years: request.claimAge, months: 0 };
  const open = claimsStillOpen(claims, claimAge, startYear);
  if ('issue' in open) return refused(open.issue);
  const { changeable, warnings } = open;

  // Tries the change against the original plan, so the effect of one claim can be measured apart
  // from the others.
  const changesBenefits = (changed: readonly Claim[]) =>
    benefitsDiffer(plan, withClaimAge(plan, changed, claimAge), yearsOf);
  // A disability stream is kept only if changing it alone alters the projected benefits. The order
  // of the two tests spares other streams this extra projection.
  const eligible = changeable.filter(
    (claim) => !disabilityReplacesClaimAge(claim.stream, claim.person) || changesBenefits([claim]),
  );
  if (eligible.length === 0) return refused(DISABILITY_ONLY);
  if (eligible.length < changeable.length) warnings.push(DISABILITY_LEFT);
  if (eligible.some(({ stream }) => stream.piaMonthly === null && stream.earnings === null)) {
    warnings.push(
      'A changed stream has neither a PIA nor earnings history, so its benefit amount may be unavailable.',
    );
  }
  const edited = withClaimAge(plan, eligible, claimAge);
  if (!benefitsDiffer(plan, edited, yearsOf)) {
    // Picks the reason for the refusal. If the eligible streams all have the requested age
    // already, the request changes nothing; otherwise the age does change, but no benefit follows
    // from it.
    const isClaimedThen = eligible.every(({ stream }) => isSameAge(stream.claimAge, claimAge));
    return refused(
      isClaimedThen
        ? 'The requested claim ages do not alter post-withholding Social Security benefits.'
        : 'No Social Security stream has a modeled benefit to change.',
    );
  }
  return {
    ok: true,
    name: `All Social Security claims at age ${claimAge.years}`,
    edited,
    warnings,
  };
}

export function buildSocialSecurityCutLever({
  plan,
  request: { cutPct, fromYear },
  yearsOf,
}: LeverBuild<'socialSecurityCut'>): LeverOutcome {
  const issue = firstIssue(
    validateNumber(cutPct, 'Social Security benefit cut', { min: 0, max: 100 }),
    validateCalendarYear(fromYear, 'Social Security cut start year'),
  );
  if (issue !== null) return refused(issue);
  if (claimsOf(plan).length === 0) {
    return refused('Add a Social Security income stream before modeling a benefit cut.');
  }
  // A cut of zero is exempt, because it removes the cut and its start year is not used.
  if (cutPct > 0 && fromYear > householdPlanningHorizonYear(plan)) {
    return refused('Social Security cut start year must be within the household planning horizon.');
  }
  // Zero percent is stored as no cut at all, which lets this scenario also lift a cut that the
  // plan already has.
  const ssHaircut = cutPct === 0 ? null : { fromYear, cutPct };
  const withCut = (cut: Plan['assumptions']['ssHaircut']): Plan => ({
    ...plan,
    assumptions: { ...plan.assumptions, ssHaircut: cut },
  });
  // Projected without any cut, so that a cut already in the plan cannot hide the years in which a
  // benefit would be paid. With a present cut of 100%, those years might otherwise look empty.
  const payableYears = yearsOf(withCut(null)).filter(({ incomes }) =>
    isPositive(incomes.socialSecurity),
  );
  if (payableYears.length === 0) {
    return refused('No Social Security stream has a modeled benefit to cut.');
  }
  // Only years with a benefit count. Two schedules that differ just in years before the first
  // benefit are treated as the same.
  const changes = payableYears.some(({ year }) => {
    const current = socialSecurityHaircutFactor(plan.assumptions.ssHaircut, year);
    return differs(current, socialSecurityHaircutFactor(ssHaircut, year));
  });
  if (!changes) {
    return refused('This Social Security cut already has the same effective projection schedule.');
  }
  return {
    ok: true,
    name:
      cutPct === 0
        ? 'No Social Security benefit cut'
        : `${cutPct}% Social Security cut from ${fromYear}`,
    edited: withCut(ssHaircut),
  };
}

function claimsOf({ incomes, household }: Plan): Claim[] {
  return incomes.flatMap((stream) => {
    if (stream.type !== 'socialSecurity') return [];
    const person = household.people.find(({ id }) => id === stream.personId);
    // A stream whose person is not in the household is dropped, so a plan with only such streams
    // is treated as having none.
    return person ? { stream, person } : [];
  });
}

/**
 * Returns the claims that can be moved to `claimAge`, with a warning about those that cannot. If
 * none can, `issue` says why.
 */
function claimsStillOpen(
  claims: readonly Claim[],
  claimAge: ClaimAge,
  startYear: number,
): { readonly issue: string } | { readonly changeable: Claim[]; readonly warnings: string[] } {
  const isMadeAt = ({ person }: Claim, age: ClaimAge) => isClaimAlreadyMade(person, age, startYear);
  // Claims are sorted in two steps: first those already made at their own age, then, among the
  // rest, those whose owner has already passed the requested age. A claim thus falls into one
  // group only, and gets one warning.
  const claimed = claims.filter((claim) => isMadeAt(claim, claim.stream.claimAge));
  const open = claims.filter((claim) => !claimed.includes(claim));
  // Used only if some claim has been made. That holds when `open` is empty too, provided that the
  // caller passes at least one claim, as the builder ensures.
  const claimedText = `${madeClaimsText(claimed)}, before the plan starts in ${startYear}, so`;
  if (open.length === 0) {
    return {
      issue: `${claimedText} there is no claim age left to change. ${ALREADY_CLAIMED_LIMITS}`,
    };
  }
  const passed = open.filter((claim) => isMadeAt(claim, claimAge));
  const changeable = open.filter((claim) => !passed.includes(claim));
  const names = passed.map(({ person }) => subjectOf(person.name)).join(' and ');
  // One name takes "is", but "You" and several names take "are".
  const passedText = `${names} ${passed.length === 1 && names !== 'You' ? 'is' : 'are'} already past ${claimAge.years}, so`;
  if (changeable.length === 0) {
    return { issue: `${passedText} a claim at that age would be in the past.` };
  }
  const warnings: string[] = [];
  if (claimed.length > 0) warnings.push(`${claimedText} ${leftAsItIs(claimed)}`);
  if (passed.length > 0) warnings.push(`${passedText} ${leftAsItIs(passed)}`);
  return { changeable, warnings };
}

function madeClaimsText(claims: readonly Claim[]): string {
  const nameOf = (personId: string) =>
    claims.find(({ person }) => person.id === personId)?.person.name ?? personId;
  return alreadyClaimedText(
    claims.map(({ stream }) => stream),
    nameOf,
  );
}

const leftAsItIs = ({ length }: readonly Claim[]): string =>
  length === 1 ? 'that claim is left as it is.' : 'those claims are left as they are.';

const isSameAge = (a: ClaimAge, b: ClaimAge): boolean =>
  a.years === b.years && a.months === b.months;

function withClaimAge(plan: Plan, claims: readonly Claim[], claimAge: ClaimAge): Plan {
  // Compares by identity, so the claims must come from this same plan. In an edited plan the
  // changed streams are copies and would no longer be found. The set holds `unknown` so that it
  // can be asked about any kind of income.
  const changed = new Set<unknown>(claims.map(({ stream }) => stream));
  return {
    ...plan,
    incomes: plan.incomes.map((income) =>
      income.type === 'socialSecurity' && changed.has(income) ? { ...income, claimAge } : income,
    ),
  };
}

/** Whether the benefits that remain after the earnings test differ in some year. */
const benefitsDiffer = (plan: Plan, edited: Plan, yearsOf: ProjectedYears): boolean =>
  differsInSomeYear(yearsOf(plan), yearsOf(edited), ({ incomes }) => incomes.socialSecurity);
