import { joinNatural } from '#engine/foundation/yearLists.ts';
import type { ClaimAgeSearch } from '#engine/optimizer/types/answer.ts';
import { countOf } from './countOf.ts';
import { subjectOf } from './householdTexts.ts';
import {
  type Removals,
  type UnpricedYear,
  unpricedCreditYearsText,
} from './unpricedCreditTexts.ts';

type MadeClaim = Pick<ClaimAgeSearch['alreadyClaimed'][number], 'personId' | 'claimAge'>;
type NameOf = (personId: string) => string;

/** Says why the optimizer tried no other claim ages. Null if it did, or if nobody has a claim. */
export function claimAgeSearchRefusal(
  {
    outcome,
    unpricedAca,
    alreadyClaimed,
  }: {
    readonly outcome: ClaimAgeSearch['outcome'];
    readonly unpricedAca: readonly UnpricedYear[];
    readonly alreadyClaimed: readonly MadeClaim[];
  },
  personName: NameOf,
  startYear: number,
  removals: Removals = {},
): string | null {
  const lead = 'Social Security claim age not searched';
  const kept = 'The recommendation keeps your current claim ages.';
  switch (outcome) {
    case 'aca-unpriced':
      return `${lead}. ${claimAgeUnpricedCreditReason(unpricedAca, removals)} ${kept}`;
    case 'already-claimed':
      return `${lead}: ${alreadyClaimedText(alreadyClaimed, personName)}, before the plan starts in ${startYear}, so there is no claim age left to move. ${ALREADY_CLAIMED_LIMITS}`;
    case 'no-age-left': {
      const held =
        alreadyClaimed.length === 0 ? '' : ` ${claimAgeHeldText(alreadyClaimed, personName)}`;
      return `${lead}: none of the ages it tries (62, full retirement age and 70) is both different from your current claim and still ahead in ${startYear}, so there is no claim age left to try. ${kept}${held}`;
    }
    case 'no-claims':
    case 'searched':
      return null;
  }
}

export function claimAgeUnpricedCreditReason(
  years: readonly UnpricedYear[],
  removals: Removals = {},
): string {
  return `Your plan's premium tax credit can't be priced in ${unpricedCreditYearsText(years, removals)}. All of your Social Security counts in the income that credit depends on, in the years it is paid, so a credit left unpriced there could change which claim age comes out ahead, in either direction.`;
}

/** "Ann claimed at 66 and 2 months and Ben claimed at 62" */
export function alreadyClaimedText(claims: readonly MadeClaim[], personName: NameOf): string {
  return joinNatural(
    claims.map(({ personId, claimAge: { years, months } }) => {
      const extra = months === 0 ? '' : ` and ${countOf(months, 'month')}`;
      return `${subjectOf(personName(personId))} claimed at ${years}${extra}`;
    }),
  );
}

export const ALREADY_CLAIMED_LIMITS =
  'Withdrawing a claim or suspending a benefit is not looked at.';

export function claimAgeHeldText(claims: readonly MadeClaim[], personName: NameOf): string {
  return `${alreadyClaimedText(claims, personName)}, which stays as it is.`;
}

/** `67y`, or `66y 4m`. */
export function ageText(years: number, months: number): string {
  return months === 0 ? `${years}y` : `${years}y ${months}m`;
}
