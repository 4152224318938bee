/*
 * Decides whether an annuity can be bought as entered and adds an issue for each rule it breaks.
 * The entry point resolves the funding account and the annuitant by id, then hands them to
 * separate checks of life span, source of the money, ownership and start age. Findings go to
 * `addIssue` and nothing is returned, so several checks can report on one purchase. An unknown
 * funding account is itself an issue, while an unknown annuitant makes the checks that need a
 * birth date or life span stay silent.
 */
import type { Account } from '../accounts.ts';
import {
  type Annuity,
  type AnnuityPurchase,
  latestNonQlacQualifiedAnnuityStartAge,
  latestQlacAnnuityStartAge,
} from '../guaranteedIncome.ts';
import { dobMonth, dobYear, lastYearAlive, type Person } from '../household.ts';
import type { AddIssue } from '../planIssue.ts';
import type { PlanCheckContext } from './context.ts';

/**
 * Checks the purchase of an annuity from one of the plan's accounts. Issue paths start at the
 * annuity.
 */
export function checkAnnuityPurchase(
  account: Account,
  addIssue: AddIssue,
  { accountById, personById }: PlanCheckContext,
): void {
  if (account.type !== 'annuity' || account.purchase === undefined) return;
  const { purchase, ownerPersonId } = account;
  const isQualified = purchase.taxQualification === 'qualified';
  const funding = accountById.get(purchase.fundingAccountId);
  const annuitant = ownerPersonId === null ? undefined : personById.get(ownerPersonId);
  if (annuitant !== undefined) checkAnnuitantLives(purchase, annuitant, addIssue);
  checkFunding(account, purchase, funding, addIssue);
  if (isQualified) checkFundingOwner(account, purchase, funding, addIssue, personById);
  if (purchase.qlac === true && !isQualified) {
    addIssue(['purchase', 'qlac'], 'a QLAC must be a qualified (traditional-funded) purchase');
  }
  if (isQualified && annuitant !== undefined) {
    checkStartAge(account, purchase, annuitant, addIssue);
  }
}

function checkAnnuitantLives(
  { year }: AnnuityPurchase,
  annuitant: Person,
  addIssue: AddIssue,
): void {
  const last = lastYearAlive(annuitant);
  // The last year of life is still allowed: if it is 2059, a purchase in 2059 passes and one in
  // 2060 fails. A NaN on either side makes the comparison false, so no issue is added.
  if (!(year > last)) return;
  const { name } = annuitant;
  addIssue(
    ['ownerPersonId'],
    `${name}'s planning age ends in ${last}, so an annuity bought in ${year} on ${name}'s life would never pay: name a person who is alive in ${year}, or buy it in ${last} or earlier`,
  );
}

const SAVINGS: ReadonlySet<Account['type']> = new Set(['cash', 'taxable', 'equityComp']);

function checkFunding(
  { id }: Annuity,
  { taxQualification }: AnnuityPurchase,
  funding: Account | undefined,
  addIssue: AddIssue,
): void {
  const path = ['purchase', 'fundingAccountId'];
  // A purchase cannot pay for itself, so the annuity's own id is treated like an unknown one. This
  // branch comes first because the later ones read `funding.type`.
  if (funding === undefined || funding.id === id) {
    addIssue(path, 'annuity purchase must be funded from another existing account');
  } else if (
    taxQualification === 'qualified' &&
    (funding.type !== 'traditional' || funding.inherited !== undefined)
  ) {
    // An inherited account is refused because the annuity could not follow its distribution
    // schedule.
    addIssue(
      path,
      'a qualified annuity purchase must be funded from a traditional account you own (inherited IRA dollars stay in the inherited account)',
    );
  } else if (taxQualification === 'nonQualified' && !SAVINGS.has(funding.type)) {
    addIssue(
      path,
      'a non-qualified annuity purchase must be funded from cash, taxable, or equity-comp savings',
    );
  }
}

function checkFundingOwner(
  { ownerPersonId }: Annuity,
  { year }: AnnuityPurchase,
  funding: Account | undefined,
  addIssue: AddIssue,
  personById: ReadonlyMap<string, Person>,
): void {
  // A source of another type is left to `checkFunding`, so that one mistake does not give two
  // issues.
  if (funding?.type !== 'traditional' || funding.ownerPersonId === null) return;
  if (ownerPersonId === null || ownerPersonId === funding.ownerPersonId) return;
  const annuitant = personById.get(ownerPersonId);
  const fundingOwner = personById.get(funding.ownerPersonId);
  // A widow or widower may buy from the account that the late spouse left.
  const isSurvivingSpouse =
    personById.size === 2 &&
    fundingOwner !== undefined &&
    annuitant !== undefined &&
    year > lastYearAlive(fundingOwner) &&
    year <= lastYearAlive(annuitant);
  // If the account's owner lives to 2052 and the annuitant to 2059, purchases from 2053 to 2059
  // pass. From 2060 both this check and `checkAnnuitantLives` add an issue at the owner.
  if (isSurvivingSpouse) return;
  addIssue(
    ['ownerPersonId'],
    `an annuity bought from an IRA or 401(k) belongs to that account's owner: make ${fundingOwner?.name ?? funding.ownerPersonId} its annuitant, or buy it from one of ${annuitant?.name ?? ownerPersonId}'s own accounts`,
  );
}

const QLAC_LABEL = '"QLAC (qualified longevity annuity)"';

function checkStartAge(
  { startAge }: Annuity,
  { qlac, year }: AnnuityPurchase,
  owner: Person,
  addIssue: AddIssue,
): void {
  const birthYear = dobYear(owner.dob);
  const birthMonth = dobMonth(owner.dob);
  // Both limits come from the birth date, so a date without a finite year or month ends the check
  // before anything is compared.
  if (!Number.isFinite(birthYear) || !Number.isFinite(birthMonth)) return;
  // This limit also depends on the purchase year: for a birth year of 1964 it is 76 when buying in
  // 2030 but 90 when buying in 2054.
  const latestPlain = latestNonQlacQualifiedAnnuityStartAge(birthYear, year);
  const latestQlac = latestQlacAnnuityStartAge(birthMonth);
  if (qlac === true && startAge > latestQlac) {
    // Unticking helps just when the start age fits the other limit. For someone born in May 1964,
    // 90 fits if bought in 2054; 86 bought in 2030 does not, as that limit is 76.
    const advice =
      startAge <= latestPlain
        ? `, or untick ${QLAC_LABEL} — a qualified purchase that is not a QLAC may start as late as age ${latestPlain} here`
        : `; unticking ${QLAC_LABEL} would not help, because a qualified purchase that is not a QLAC must start paying by age ${latestPlain}`;
    addIssue(
      ['startAge'],
      `a QLAC must commence by the first of the month after the owner's 85th birthday: it must start paying by age ${latestQlac} (lower "Start age"${advice})`,
    );
  } else if (qlac !== true && startAge > latestPlain) {
    // The mirror case: at 77 a QLAC limit of 85 leaves room, so ticking is offered, but at 86
    // neither choice fits.
    const advice =
      startAge <= latestQlac
        ? `, or tick ${QLAC_LABEL} — a QLAC may start as late as age ${latestQlac}`
        : `; ticking ${QLAC_LABEL} would not help, because a QLAC must start paying by age ${latestQlac}`;
    addIssue(
      ['startAge'],
      `a qualified annuity purchase that is not a QLAC cannot defer past the owner's required beginning date: it must start paying by age ${latestPlain} (lower "Start age"${advice})`,
    );
  }
}
