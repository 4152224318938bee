import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import type { Plan } from '#engine/model/plan.ts';
import {
  exampleContractsLeftOutMessage,
  exampleContractsMessage,
  exampleEditedContractsMessage,
  exampleEnteredContractsMessage,
} from './exampleContractMessages.ts';
import { named } from './named.ts';
import { sharedIdSeparatedMessage } from './sharedIdSeparatedMessage.ts';

/** Tells the user what was stored and what was changed. */
export function planRepairMessage(repair: PlanRepair, plan: Plan): string {
  const name = (personId: string) => ownerName(plan, personId);
  const other = (personId: string) => otherName(plan, personId);
  const account = 'accountName' in repair ? named(repair.accountName, 'An account') : '';
  switch (repair.kind) {
    case 'exampleContractsFollowPremiumField':
      return exampleContractsMessage(repair, plan);
    case 'exampleContractsLeftOut':
      return exampleContractsLeftOutMessage(repair, plan);
    case 'exampleEnteredContractsNowPriced':
      return exampleEnteredContractsMessage(repair, plan);
    case 'exampleEditedContractsKept':
      return exampleEditedContractsMessage(repair, plan);
    case 'spendingPhasesPersonNamed': {
      const person = name(repair.personId);
      return `Your spending phases start by one person's age, and the plan now names whose: ${person}'s. They already followed ${person}'s age, because ${person} is listed first, so no figure changed. Open Spending to have them follow ${other(repair.personId)}'s age instead.`;
    }
    case 'legacyScenarioConverted':
      return `The scenario "${named(repair.scenarioName, 'Unnamed scenario')}" was stored in a form a saved file could not keep: exporting it would have lost what it changes. It was rewritten so it survives a backup or a copy of the plan. It changes the same things it did before.`;
    case 'contributionSchedulePersonNamed': {
      const person = name(repair.personId);
      return `${account} is a joint account whose contribution schedule starts and stops by age, and the plan now names whose: ${person}'s. It already followed ${person}'s age, because ${person} is listed first, so no figure changed. Open Accounts to have it follow ${other(repair.personId)}'s age instead.`;
    }
    case 'guaranteedIncomeOwnerBackFilled':
      return guaranteedIncomeOwnerMessage(repair, account, plan);
    case 'annuityOwnerMatchedToFundingAccount': {
      const [from, to] = [name(repair.fromOwnerPersonId), name(repair.toOwnerPersonId)];
      const funding = named(repair.fundingAccountName, 'an account');
      return `${account} was named for ${from} but bought from ${funding}, which belongs to ${to}. An annuity bought from an IRA or 401(k) belongs to that account's owner, so ${to} is now its annuitant. It now starts at and pays on ${to}'s age and life, so your figures may change. Open Accounts to buy it from one of ${from}'s own accounts instead.`;
    }
    case 'annuityOwnerNamedSurvivingSpouse': {
      const [from, to] = [name(repair.fromOwnerPersonId), name(repair.toOwnerPersonId)];
      const funding = named(repair.fundingAccountName, 'an account');
      return `${account} was bought in ${repair.purchaseYear} from ${funding} and named for ${from}, whose planning age had ended by then, so it would never have paid. A surviving spouse may take over the account and buy from it, so ${to}, who was alive to buy it, is now its annuitant. It now pays on ${to}'s age and life, so your figures change. Open Accounts to check it.`;
    }
    case 'annuityOwnerNamedLivingPerson': {
      const [from, to] = [name(repair.fromOwnerPersonId), name(repair.toOwnerPersonId)];
      return `${account} was bought in ${repair.purchaseYear} and named for ${from}, whose planning age ends in ${repair.fromOwnerLastYearAlive}, so it would never have paid. ${to} was the only one alive to buy it, so ${to} is now its annuitant. It now pays on ${to}'s age and life, so your figures change. Open Accounts to check it.`;
    }
    case 'annuityPurchaseDropped': {
      const { purchaseYear, annuitantLastYearAlive } = repair;
      const who = name(repair.annuitantPersonId);
      const nobody =
        plan.household.people.length > 1
          ? `, and no one in your household is alive in ${purchaseYear} to buy it`
          : '';
      const funding = named(repair.fundingAccountName, 'the account it was to come from');
      return `${account} was to be bought in ${purchaseYear} on ${who}'s life, but ${who}'s planning age ends in ${annuitantLastYearAlive}${nobody}, so it would never have paid. It has been removed, and its premium stays in ${funding}, so your figures change. Open Accounts to add it again in a year when its annuitant is alive.`;
    }
    case 'accountOwnerBackFilled':
      return `${account} was stored without an owner, and it is now owned by ${name(repair.ownerPersonId)}. Open Accounts to assign it to someone else.`;
    case 'lumpSumElectionDroppedSpouseTarget': {
      const owner = name(repair.ownerPersonId);
      const target = named(repair.targetAccountName, 'an account');
      return `${account} was set to roll its lump sum into ${target}, which belongs to ${name(repair.targetOwnerPersonId)}. A pension rolls over only into an IRA or 401(k) of the person who earned it, ${owner}. ${ELECTION_CLEARED} Open Accounts to roll it into one of ${owner}'s own accounts.`;
    }
    case 'lumpSumElectionDroppedElectionYearPassed':
      return `${account} was set to take its lump sum in ${repair.electionYear}, and that year has already passed. ${ELECTION_CLEARED} Open Accounts to take the lump sum in a year that has not passed, or leave the pension paying its annuity.`;
    case 'lumpSumElectionDroppedUnreadableSaveDate':
      return `${account} was set to take its lump sum. The date this plan was last saved could not be read, so the app could not tell whether the election year had already passed. ${ELECTION_CLEARED} Saving this plan writes a fresh date, and you can set the election again from Accounts.`;
    case 'lumpSumElectionDroppedInheritedTarget': {
      const target = named(repair.targetAccountName, 'an inherited account');
      return `${account} was set to roll its lump sum into ${target}, which is inherited. An inherited account cannot receive a pension rollover. ${ELECTION_CLEARED} Open Accounts to roll it into a traditional account you own.`;
    }
    case 'lumpSumElectionDroppedTargetUnavailable': {
      const target = named(repair.targetAccountName, '');
      const where =
        target === ''
          ? 'an account this plan no longer holds'
          : `${target}, and that is not an account this plan can pay a rollover into`;
      return `${account} was set to roll its lump sum into ${where}. ${ELECTION_CLEARED} Open Accounts to roll it into a traditional account you own.`;
    }
    case 'annuityPremiumRetargeted': {
      const from = named(repair.fromAccountName, 'an inherited account');
      const to = named(repair.toAccountName, 'a traditional account you own');
      return `${account} was bought with a premium from ${from}, which is inherited. An inherited account cannot fund an annuity purchase, so the premium now comes from ${to}. The purchase year, the premium, and its pre-tax treatment are unchanged, but the account it comes from is not, so your figures may change. Open Accounts to fund it from a different account you own.`;
    }
    case 'annuityPurchaseStoodDown': {
      const from = named(repair.fromAccountName, 'an inherited account');
      return `${account} was bought with a premium from ${from}, which is inherited. An inherited account cannot fund an annuity purchase, and this plan holds no traditional account you own that could have paid the premium instead. The purchase was cleared and ${account} pays nothing, so your figures change. Open Accounts to add the account the premium came from, then set the purchase up again.`;
    }
    case 'deferredAnnuityPurchaseStoodDown':
    case 'qlacPurchaseStoodDown':
      return lateAnnuityMessage(repair, account);
    case 'sharedIdSeparated':
      return sharedIdSeparatedMessage(repair);
  }
}

type Repair<Kind extends PlanRepair['kind']> = Extract<PlanRepair, { kind: Kind }>;

const ELECTION_CLEARED =
  'The election was cleared, so the pension pays its monthly benefit instead and your figures change; the lump-sum offer is still on record.';

function ownerName({ household }: Plan, personId: string): string {
  return household.people.find(({ id }) => id === personId)?.name ?? 'someone else';
}

function otherName({ household }: Plan, personId: string): string {
  return household.people.find(({ id }) => id !== personId)?.name ?? 'someone else';
}

function guaranteedIncomeOwnerMessage(
  {
    accountType,
    basis,
    ownerPersonId,
    purchaseYear,
    movesFigures,
  }: Repair<'guaranteedIncomeOwnerBackFilled'>,
  account: string,
  plan: Plan,
): string {
  const name = ownerName(plan, ownerPersonId);
  const other = otherName(plan, ownerPersonId);
  const moved = movesFigures
    ? `It now starts at and pays on ${name}'s age and life, so your figures may change.`
    : `It was already paid on ${name}'s age and life, so no figure changed.`;
  if (accountType === 'pension') {
    return `${account} was stored as a joint pension. A pension belongs to the person who earned it, so it now belongs to ${name}, the person listed first. ${moved} Open Accounts if ${other} earned it.`;
  }
  switch (basis) {
    case 'fundingAccountOwner':
      return `${account} was stored as a joint annuity. It was bought from ${name}'s IRA or 401(k), and an annuity bought that way belongs to the account's owner, so ${name} is now its annuitant. ${moved} Open Accounts to check it.`;
    case 'livingPerson':
      return `${account} was stored as a joint annuity bought in ${purchaseYear ?? 'a year'} after ${other}'s planning age had ended, so on ${other}'s life it would never have paid. ${name} was the only one alive to buy it, so ${name} is now its annuitant. It now pays on ${name}'s age and life, so your figures change. Open Accounts to check it.`;
    case 'survivingSpouse':
      return `${account} was stored as a joint annuity, bought from ${other}'s IRA or 401(k) after ${other}'s planning age had ended. A surviving spouse may take over that account and buy from it, so ${name}, the spouse who was alive to buy it, is now its annuitant. ${moved} Open Accounts to check it.`;
    case 'firstPerson':
      return `${account} was stored as a joint annuity. An annuity starts at and pays on one person's age and life, so ${name}, the person listed first, is now its annuitant. ${moved} Open Accounts to make ${other} the annuitant instead.`;
  }
}

function lateAnnuityMessage(
  repair: Repair<'deferredAnnuityPurchaseStoodDown' | 'qlacPurchaseStoodDown'>,
  account: string,
): string {
  const { startAge, latestPermittedStartAge, latestPermittedStartAgeIfToggled } = repair;
  const helpsToToggle = startAge <= latestPermittedStartAgeIfToggled;
  const cleared = `The purchase was cleared and ${account} pays nothing, so the premium stayed in the account it would have come from and your figures change. Open Accounts to set it up again with an earlier start age`;
  if (repair.kind === 'deferredAnnuityPurchaseStoodDown') {
    const bought = `${account} was bought with pre-tax money and set to start paying at age ${startAge}.`;
    return helpsToToggle
      ? `${bought} Only a QLAC can start that late; a purchase like this one has to start by age ${latestPermittedStartAge}. ${cleared}, or to buy it as a QLAC.`
      : `${bought} A purchase like this one has to start by age ${latestPermittedStartAge}, and buying it as a QLAC would not keep the later start either: a QLAC has to start by age ${latestPermittedStartAgeIfToggled}. No pre-tax purchase can wait until ${startAge}. ${cleared}.`;
  }
  const bought = `${account} was bought as a QLAC and set to start paying at age ${startAge}.`;
  const lastStart = `the IRA rules put the last start on the first of the month after your 85th birthday.`;
  return helpsToToggle
    ? `${bought} A QLAC has to start by age ${latestPermittedStartAge}; ${lastStart} Bought as late as this one was, an ordinary pre-tax purchase could still start at ${startAge}. ${cleared}, or without the QLAC box ticked.`
    : `${bought} A QLAC is the longest a pre-tax purchase can wait, but it still has to start by age ${latestPermittedStartAge}; ${lastStart} ${cleared}.`;
}
