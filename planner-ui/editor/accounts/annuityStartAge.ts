import {
  type Account,
  ANNUITY_MAX_START_AGE,
  dobMonth,
  dobYear,
  latestNonQlacQualifiedAnnuityStartAge,
  latestQlacAnnuityStartAge,
  type Plan,
} from '#engine/model/plan.ts';
import { updateAccountField } from './accountWrites.ts';

/** The latest age at which an annuity bought with pre-tax money may start to pay. */
export interface AnnuityStartAgeBounds {
  readonly binding: number;
  /** The latest start age if the QLAC checkbox were changed. */
  readonly ifToggled: number;
  readonly isQlac: boolean;
}

/**
 * The latest start ages of an annuity that is bought with pre-tax money. Null for other accounts,
 * and if the owner's date of birth is unknown.
 */
export function annuityStartAgeBounds(plan: Plan, account: Account): AnnuityStartAgeBounds | null {
  if (account.type !== 'annuity' || account.purchase?.taxQualification !== 'qualified') return null;
  const { purchase, ownerPersonId } = account;
  const annuitant = plan.household.people.find(({ id }) => id === ownerPersonId);
  if (!annuitant) return null;
  const birthYear = dobYear(annuitant.dob);
  const birthMonth = dobMonth(annuitant.dob);
  if (!Number.isFinite(birthYear) || !Number.isFinite(birthMonth)) return null;

  const latestPlain = Math.min(
    latestNonQlacQualifiedAnnuityStartAge(birthYear, purchase.year),
    ANNUITY_MAX_START_AGE,
  );
  const latestQlac = latestQlacAnnuityStartAge(birthMonth);
  return purchase.qlac
    ? { binding: latestQlac, ifToggled: latestPlain, isQlac: true }
    : { binding: latestPlain, ifToggled: latestQlac, isQlac: false };
}

/** The latest start age allowed, if the account's start age is later than that. Otherwise null. */
export function clampedAnnuityStartAge(plan: Plan, account: Account): number | null {
  const bounds = annuityStartAgeBounds(plan, account);
  if (!bounds || account.type !== 'annuity') return null;
  return account.startAge > bounds.binding ? bounds.binding : null;
}

/**
 * Lowers a start age that is too late for an annuity's new owner or purchase. After other edits,
 * such as a new date of birth, the plan's checks report the start age instead.
 */
export function lowerLateStartAge(plan: Plan, accountIndex: number): void {
  const account = plan.accounts[accountIndex];
  const latest = account ? clampedAnnuityStartAge(plan, account) : null;
  if (latest !== null) updateAccountField(plan, accountIndex, 'startAge', latest);
}

const QLAC = '"QLAC (qualified longevity annuity)"';

export function annuityStartAgeHelp(bounds: AnnuityStartAgeBounds): string {
  const { binding, ifToggled, isQlac } = bounds;
  const isLaterIfToggled = ifToggled > binding;
  if (isQlac) {
    const limit = `A QLAC has to start paying by age ${binding}.`;
    return isLaterIfToggled
      ? `${limit} To start later than that, untick ${QLAC} below; bought this late, an ordinary pre-tax purchase may start as late as age ${ifToggled}.`
      : `${limit} Unticking ${QLAC} below would not buy a later start: a pre-tax purchase that is not a QLAC has to start by age ${ifToggled}.`;
  }
  const limit = `A pre-tax annuity purchase has to start paying by age ${binding}.`;
  return isLaterIfToggled
    ? `${limit} To start later than that, tick ${QLAC} below; a QLAC is the only kind of deferred annuity the IRA rules allow, and it has to start by age ${ifToggled}.`
    : `${limit} Ticking ${QLAC} below would not buy a later start: a QLAC has to start by age ${ifToggled}.`;
}
