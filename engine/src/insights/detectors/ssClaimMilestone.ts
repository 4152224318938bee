/*
 * Builds at most one card, about a Social Security claim in the first three projected years. The
 * search goes year by year and, within a year, person by person; `newClaims` matches the plan's
 * income streams with that year's result rows and keeps those that begin then. The streams that
 * pay at the start of the horizon are collected once and passed down, so that a benefit already
 * running is not announced as new. The claim that is found goes to `claimCard`, which words the
 * card and takes the benefit figures from the same row.
 */
import { dobYear, type Person } from '../../model/household.ts';
import type { SocialSecurityIncome } from '../../model/incomes.ts';
import { possessiveOf } from '../../model/possessiveOf.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import { claimAgeTotalMonths } from '../../socialSecurity/claimingArithmetic.ts';
import { disabilityReplacesClaimAge } from '../../socialSecurity/disability.ts';
import { claimYearOf } from '../../socialSecurity/openClaimAges.ts';
import { annualSocialSecurityPayableMonths } from '../../socialSecurity/socialSecurityYear.ts';
import { resolveStreamPiaMonthly } from '../../socialSecurity/streamPia.ts';
import type { SocialSecurityStreamRow } from '../../socialSecurity/streamRows.ts';
import type { DetectorContext, InsightEvidence } from '../card.ts';
import { formatEvidenceAge, formatEvidenceUsd } from '../cardText.ts';
import { advisoryDetector, type Finding } from '../detector.ts';
import {
  isPaying,
  isVisiblePositiveAmount,
  streamsPayingAtHorizonStart,
} from './ssAlreadyPaying.ts';

/**
 * The start year is searched too: with a start in 2026, the years are 2026, 2027 and 2028. The
 * number also sets the severity in `claimCard`, which is 'attention' for 2026 and 2027 and 'info'
 * for 2028.
 */
const YEARS_AHEAD = 2;

/** Announces the next Social Security claim, up to `YEARS_AHEAD` years before it. */
export const ssClaimMilestone = advisoryDetector({
  id: 'ss-claim-milestone',
  category: 'social-security',
  version: 1,
  find: findNextClaim,
});

function findNextClaim(ctx: DetectorContext): Finding | null {
  const { startYear, result } = ctx.projection;
  const payingAlready = streamsPayingAtHorizonStart(ctx);
  // Years are the outer loop, so the earliest claim wins over the order of the household: a claim
  // in 2027 is told before one in 2028 by a person listed first.
  for (const year of result.years.slice(0, YEARS_AHEAD + 1)) {
    for (const person of ctx.plan.household.people) {
      const claims = newClaims(ctx, year, person, payingAlready);
      // Several streams of one person can begin in the same year, but the card tells of one. A
      // visible paid amount comes first, then one that is withheld, then a gate stream, then
      // whatever is listed first. Without claims the result is undefined and the search goes on.
      const claim =
        claims.find(({ row }) => isVisiblePositiveAmount(row.annualAmount)) ??
        claims.find(({ row }) => isVisiblePositiveAmount(row.preWithholdingAnnual)) ??
        claims.find(({ row }) => row.isSpousalSurvivorGateStream) ??
        claims[0];
      if (claim !== undefined) return claimCard(claim, startYear);
    }
  }
  return null;
}

interface NewClaim {
  readonly person: Person;
  readonly income: SocialSecurityIncome;
  readonly row: SocialSecurityStreamRow;
  /** The year in which the benefit begins, whether or not it is paid out. */
  readonly year: number;
}

/**
 * The Social Security claims that a person makes in a year. A disability benefit is no claim, nor
 * is the retirement benefit that it turns into.
 */
function newClaims(
  { plan }: DetectorContext,
  { year, socialSecurityStreams }: YearResult,
  person: Person,
  payingAlready: ReadonlySet<string>,
): NewClaim[] {
  const rows = socialSecurityStreams.filter(({ personId }) => personId === person.id);
  // Looks at all of the person's streams, because the benefit on a spouse's record may be paid by
  // another stream than the one that is being claimed.
  const paysAsSpouse = rows.some(
    (row) => (row.source === 'spousal' || row.source === 'survivor') && isPaying(row),
  );
  return plan.incomes
    .filter((income) => income.type === 'socialSecurity')
    .flatMap((income) => {
      const row = rows.find(({ streamId }) => streamId === income.id);
      // A stream without a row in this year is dropped here as well, so `row` is defined from here
      // on.
      if (!row?.claimInForce || disabilityReplacesClaimAge(income, person)) return [];
      const isOwnClaim = claimYearOf(person, income.claimAge) === year && hasPia(income, person);
      // Before their own claim, survivors may have been paid on the late spouse's record.
      if (payingAlready.has(income.id) && !isOwnClaim) return [];
      // Filing counts even if a larger benefit on a spouse's record leaves nothing more to pay.
      return isPaying(row) || (paysAsSpouse && isOwnClaim) ? [{ person, income, row, year }] : [];
    });
}

/**
 * A result without `piaMonthly` counts as no benefit, as does an amount too small to be visible. A
 * stream of that kind is never an own claim, even in its claim year.
 */
function hasPia(income: SocialSecurityIncome, person: Person): boolean {
  const pia = resolveStreamPiaMonthly(income, person, null);
  return 'piaMonthly' in pia && isVisiblePositiveAmount(pia.piaMonthly);
}

function claimCard({ person, income, row, year }: NewClaim, startYear: number): Finding {
  const { name } = person;
  const birthYear = dobYear(person.dob);
  const claimAge = formatEvidenceAge(claimAgeTotalMonths(income.claimAge));
  const age = year - birthYear;
  // Here `isPaying` accepts the row although no visible amount is paid out. The evidence then
  // leaves out the age at the projection's start.
  const isWithheld = isPaying(row) && !isVisiblePositiveAmount(row.annualAmount);
  const isPartial = annualSocialSecurityPayableMonths(age, income.claimAge) < 12;
  // The attained age is a difference of calendar years and can be ahead of the claim age. Someone
  // born in December 1960 reaches 66 years and 11 months in November 2027, when 2027 - 1960 gives
  // 67; the second wording then shows both ages.
  const start =
    age === income.claimAge.years
      ? `The model starts ${possessiveOf(name)} Social Security at age ${claimAge} in ${year}.`
      : `The model uses a configured claim age of ${claimAge} for ${name}, with the first modeled payable year ${year} (attained age ${age}).`;
  return {
    title: `${possessiveOf(name, 'Your')} Social Security claim is imminent`,
    rationale: `${start} The modeled benefit amount depends on the claim age; confirm it against the Social Security analysis before filing.`,
    impact: {
      qualitative:
        'The modeled benefit amount depends on the claim age; review it in the Social Security analysis before filing.',
    },
    confidence: 'high',
    severity: year - startYear < YEARS_AHEAD ? 'attention' : 'info',
    evidence: [
      {
        label: `${possessiveOf(name, 'Your')} modeled claim age (configured filing age)`,
        value: claimAge,
      },
      {
        label: `${possessiveOf(name, 'Your')} attained age in first payable year`,
        value: String(age),
        year,
      },
      ...(isWithheld
        ? []
        : [
            {
              label: `Age at projection start (${startYear})`,
              value: String(startYear - birthYear),
              year: startYear,
            },
          ]),
      {
        label: `Modeled first claim year (claim in force${isPartial ? '; partial when claim months > 0' : ''})`,
        value: String(year),
        year,
      },
      ...benefitEvidence(name, row, year),
    ],
    plannerRoute: 'social-security-analysis',
    action: { kind: 'advisory' },
  };
}

/**
 * Returns one entry if something is paid or if nothing is due, and two if the whole benefit is
 * withheld, so the caller spreads the result into its list.
 */
function benefitEvidence(
  name: string,
  { source, annualAmount, preWithholdingAnnual }: SocialSecurityStreamRow,
  year: number,
): InsightEvidence[] {
  const kind = source === 'own-retirement' ? 'own retirement' : source;
  const modeled = `${possessiveOf(name, 'Your')} modeled benefit in first claim year`;
  if (isVisiblePositiveAmount(annualAmount)) {
    return [{ label: `${modeled} (${kind})`, value: formatEvidenceUsd(annualAmount), year }];
  }
  if (!isVisiblePositiveAmount(preWithholdingAnnual)) {
    return [{ label: `${modeled} (claim in force; ${kind})`, value: '$0', year }];
  }
  // What remains is a benefit that is due but not paid. With 14,400 before withholding and 0 paid,
  // one entry shows the 14,400 and the other $0.
  return [
    {
      label: `${possessiveOf(name, 'Your')} pre-withholding modeled benefit in first claim year (${kind})`,
      value: formatEvidenceUsd(preWithholdingAnnual),
      year,
    },
    {
      label: `${possessiveOf(name, 'Your')} paid amount in first claim year (earnings test / SGA withheld to $0; ${kind})`,
      value: '$0',
      year,
    },
  ];
}
