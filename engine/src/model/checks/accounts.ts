/*
 * Checks what the members of an account demand of each other and of the rest of the plan, such as
 * its people, its other accounts and the size of the household. The exported check walks the
 * accounts in plan order and runs the whole rule list on each, so one account can collect several
 * issues. A rule defined here returns early for accounts it does not concern and reports through a
 * callback that completes the path. These rules do not use each other's results, so their order in
 * the list only decides the order of the issues.
 */
import { individuallyOwnedAccountTypes } from '../accountCommon.ts';
import type { Account } from '../accounts.ts';
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { checkAnnuityPurchase } from './annuityPurchase.ts';
import { type PlanCheckContext, planCrossFieldContext } from './context.ts';
import { refuseUnknownPerson } from './household.ts';

/**
 * Checks one account, if necessary against the rest of the plan. Its issue paths start at the
 * account.
 */
type AccountRule = (
  account: Account,
  addIssue: AddIssue,
  context: PlanCheckContext,
  plan: Plan,
) => void;

/** The issues of an account are listed in this order. */
const ACCOUNT_RULES: readonly AccountRule[] = [
  checkVesting,
  checkOwnerIsNamed,
  checkContributionSchedulePerson,
  checkOwnerExists,
  checkNondeductibleBasis,
  checkReimburseLater,
  checkDepreciationRecapture,
  checkGlidepath,
  checkAnnuityPurchase,
  checkJointPayout,
  checkLumpSumElection,
  checkReverseMortgage,
  checkCharityShare,
];

/**
 * The context is derived from the plan once, before the loop, unless the caller passes one. A
 * context that is passed in must belong to the same plan, since the rules look up people and
 * accounts in it.
 */
export function checkAccountCrossFieldRules(
  plan: Plan,
  addIssue: AddIssue,
  context = planCrossFieldContext(plan),
): void {
  for (const [index, account] of plan.accounts.entries()) {
    // Puts the position of the account before the path of the rule: `['vestDate']` of the third
    // account becomes `['accounts', 2, 'vestDate']`.
    const addAccountIssue: AddIssue = (path, message) => {
      addIssue(['accounts', index, ...path], message);
    };
    for (const check of ACCOUNT_RULES) check(account, addAccountIssue, context, plan);
  }
}

/**
 * Pensions and annuities have wordings of their own, because their owner is the person who earned
 * them or whose life they pay for. Other types are named in the message as they are, as in `hsa
 * accounts must have an individual owner`.
 */
export function missingOwnerMessage(type: Account['type']): string {
  if (type === 'pension') return 'a pension must name its owner, the person who earned it';
  if (type === 'annuity') {
    return 'an annuity must name its annuitant, the person whose age starts it and whose life it pays for';
  }
  return `${type} accounts must have an individual owner`;
}

function checkVesting(account: Account, addIssue: AddIssue): void {
  if (account.type !== 'equityComp') return;
  // With the mode `final`, a date of null is accepted.
  if (account.vestingMode === 'cliff' && account.vestDate === null) {
    addIssue(['vestDate'], 'cliff-vesting equity compensation requires a vest date');
  }
}

function checkOwnerIsNamed({ type, ownerPersonId }: Account, addIssue: AddIssue): void {
  // Handles only a missing owner. An owner that is named but unknown is left to
  // `checkOwnerExists`, so an account never gets both issues.
  if (individuallyOwnedAccountTypes.has(type) && ownerPersonId === null) {
    addIssue(['ownerPersonId'], missingOwnerMessage(type));
  }
}

function checkContributionSchedulePerson(
  account: Account,
  addIssue: AddIssue,
  { personIds }: PlanCheckContext,
  { household }: Plan,
): void {
  const { type, ownerPersonId } = account;
  // The types that carry `contributionScheduleAgeOf`. The test also narrows the type, without
  // which the member could not be read below.
  if (type !== 'taxable' && type !== 'equityComp' && type !== 'cash') return;
  // An absent schedule is treated like an empty one, and neither requires a person.
  const { contributionScheduleAgeOf: personId, contributionSchedule = [] } = account;
  const path = ['contributionScheduleAgeOf'];
  // A person who is named is checked even if there is no schedule.
  if (personId !== undefined) {
    refuseUnknownPerson(personId, path, personIds, addIssue);
    // An unknown person has already been refused on this path, so the second message is kept for
    // known ones. It applies even if the named person is the owner.
    if (ownerPersonId !== null && personIds.has(personId)) {
      const message =
        "an account with an owner follows its owner's age: clear contributionScheduleAgeOf";
      addIssue(path, message);
    }
  } else if (
    ownerPersonId === null &&
    contributionSchedule.length > 0 &&
    household.people.length > 1
  ) {
    const message =
      "a joint account's contribution schedule must name the person whose age it follows";
    addIssue(path, message);
  }
}

function checkOwnerExists(
  { ownerPersonId }: Account,
  addIssue: AddIssue,
  { personIds }: PlanCheckContext,
): void {
  // Null stands for no individual owner and is not looked up.
  if (ownerPersonId !== null) {
    refuseUnknownPerson(ownerPersonId, ['ownerPersonId'], personIds, addIssue);
  }
}

function checkNondeductibleBasis(account: Account, addIssue: AddIssue): void {
  // A basis of 0 counts as stated and is checked like any other. Only an absent one is skipped.
  if (account.type !== 'traditional' || account.nondeductibleBasis === undefined) return;
  if (account.kind !== 'ira') {
    addIssue(
      ['nondeductibleBasis'],
      'nondeductible (Form 8606) basis applies to traditional IRAs only',
    );
  } else if (account.inherited !== undefined) {
    addIssue(
      ['nondeductibleBasis'],
      'nondeductible basis is not modeled on inherited IRAs (the beneficiary files a separate Form 8606)',
    );
  }
}

function checkReimburseLater(account: Account, addIssue: AddIssue): void {
  if (account.type !== 'hsa') return;
  // An absent treatment is refused, too, because the default does not cap withdrawals by medical
  // expenses.
  if (account.reimburseLater === true && account.withdrawalTreatment !== 'capByMedicalExpenses') {
    addIssue(
      ['reimburseLater'],
      "reimburse-later accumulation requires the 'capByMedicalExpenses' withdrawal treatment",
    );
  }
}

function checkDepreciationRecapture(account: Account, addIssue: AddIssue): void {
  if (account.type !== 'property') return;
  // Compares with `undefined`, so a recapture of 0 still needs a cost basis, and a cost basis of 0
  // is enough.
  if (account.depreciationRecapture !== undefined && account.costBasis === undefined) {
    addIssue(['depreciationRecapture'], 'depreciation recapture requires a cost basis');
  }
}

function checkGlidepath(account: Account, addIssue: AddIssue): void {
  // Some account types have no `allocation` at all, and in others it may be absent. Both end here,
  // as do the modes other than `linear`.
  if (!('allocation' in account) || account.allocation?.mode !== 'linear') return;
  // Equal years are refused as well, since a path from 2030 to 2030 has no length.
  if (account.allocation.endYear <= account.allocation.startYear) {
    addIssue(['allocation', 'endYear'], 'a linear glidepath must end after it starts');
  }
}

function checkJointPayout(
  account: Account,
  addIssue: AddIssue,
  _context: PlanCheckContext,
  { household }: Plan,
): void {
  if (account.type !== 'annuity' || account.payoutForm?.kind !== 'jointSurvivor') return;
  // Counts the people of the household and does not look at the filing status.
  if (household.people.length < 2) {
    addIssue(['payoutForm'], 'a joint-and-survivor annuity requires a two-person household');
  }
}

function checkLumpSumElection(
  account: Account,
  addIssue: AddIssue,
  { accountById, personById }: PlanCheckContext,
): void {
  if (account.type !== 'pension' || account.lumpSumElection === undefined) return;
  // Does not return, so a missing offer and a wrong target are reported together.
  if (account.lumpSumOffer === undefined) {
    addIssue(
      ['lumpSumElection'],
      'a lump-sum election requires a lump-sum offer (amount and election year)',
    );
  }
  // Undefined for an unknown id, which the next test refuses together with wrong account types.
  const target = accountById.get(account.lumpSumElection.rolloverAccountId);
  const { ownerPersonId } = account;
  const path = ['lumpSumElection', 'rolloverAccountId'];
  // Must come before the comparison of owners, which needs an existing target.
  if (target?.type !== 'traditional' || target.inherited !== undefined) {
    addIssue(
      path,
      'a pension lump sum must roll over into an existing traditional account you own (not an inherited IRA)',
    );
  } else if (
    ownerPersonId !== null &&
    target.ownerPersonId !== null &&
    target.ownerPersonId !== ownerPersonId
  ) {
    // The owner may be unknown to the household. The message then shows the id in place of the
    // name.
    const participant = personById.get(ownerPersonId)?.name ?? ownerPersonId;
    addIssue(
      path,
      `a pension lump sum rolls over only into an IRA or 401(k) of the person who earned it: choose one of ${participant}'s own traditional accounts`,
    );
  }
}

function checkReverseMortgage(account: Account, addIssue: AddIssue): void {
  if (account.type !== 'property' || account.hecm === undefined) return;
  // An absent flag counts as not being the primary residence.
  if (account.primaryResidence !== true) {
    addIssue(['hecm'], 'a HECM line of credit requires the home to be a primary residence');
  }
}

function checkCharityShare({ estateBeneficiary }: Account, addIssue: AddIssue): void {
  // Only an absent percent is refused here. Its range is not checked.
  if (estateBeneficiary?.destination === 'charity' && estateBeneficiary.charityPct === undefined) {
    addIssue(
      ['estateBeneficiary', 'charityPct'],
      'a charity destination requires a charity percent',
    );
  }
}
