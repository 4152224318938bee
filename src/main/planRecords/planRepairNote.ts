/*
 * Turns a repair made to an older plan into one line of plain text. The kind of repair selects a
 * fixed sentence. If the repair carries the name of an account or scenario, that name is cleaned,
 * shortened and added in quotation marks. The sentences are keyed by the type of the kinds, so a
 * new kind does not compile until it has its sentence.
 */
import type { PlanRepair } from '#engine/migration/planRepairs.ts';

/** Describes in one line what was repaired in an older plan before it could be compared. */
export function formatLoadRepair(repair: PlanRepair): string {
  const name = nameIn(repair);
  // A repair without a name, or whose name is blank once cleaned, gives the bare sentence, without
  // a colon and empty quotation marks.
  return name === '' ? NOTES[repair.kind] : `${NOTES[repair.kind]}: “${name}”`;
}

/**
 * Counted before trimming, and for the name alone: the sentence and the quotation marks come on
 * top.
 */
const MAX_NAME_CHARS = 200;

/**
 * The cast lets both names be read without a case for each kind. An account name wins over a
 * scenario name, even if it is empty, because `??` passes over only null and undefined.
 */
function nameIn(repair: PlanRepair): string {
  const { accountName, scenarioName } = repair as { accountName?: string; scenarioName?: string };
  const name = accountName ?? scenarioName ?? '';
  // A run of control characters becomes one space, so “IRA\n1” turns into “IRA 1” and the note
  // stays on one line. Trimming comes last, because the cut can leave a space at the end.
  return name
    .replace(/\p{Cc}+/gu, ' ')
    .slice(0, MAX_NAME_CHARS)
    .trim();
}

const NOTES: Readonly<Record<PlanRepair['kind'], string>> = {
  accountOwnerBackFilled: 'An account without an owner was given one',
  guaranteedIncomeOwnerBackFilled: 'A pension or annuity without an owner was given one',
  annuityOwnerMatchedToFundingAccount: 'An annuity went to the owner of the account that paid it',
  annuityOwnerNamedSurvivingSpouse: 'An annuity went to the surviving spouse',
  annuityOwnerNamedLivingPerson: 'An annuity went to the person alive at its purchase',
  annuityPurchaseDropped: 'An annuity purchase after its owner’s planned life was removed',
  contributionSchedulePersonNamed: 'Contributions were tied to one person’s age',
  lumpSumElectionDroppedSpouseTarget: 'A lump sum into the spouse’s account was removed',
  lumpSumElectionDroppedInheritedTarget: 'A lump sum into an inherited account was removed',
  lumpSumElectionDroppedTargetUnavailable: 'A lump sum into a missing account was removed',
  lumpSumElectionDroppedElectionYearPassed: 'A lump sum of a past year was removed',
  lumpSumElectionDroppedUnreadableSaveDate: 'A lump sum of an unknown year was removed',
  qlacPurchaseStoodDown: 'A longevity annuity that would start too late was set aside',
  deferredAnnuityPurchaseStoodDown: 'A deferred annuity that would start too late was set aside',
  annuityPremiumRetargeted: 'An annuity was bought from another account',
  annuityPurchaseStoodDown: 'An annuity that its account could not buy was set aside',
  sharedIdSeparated: 'Two accounts under one id were separated',
  spendingPhasesPersonNamed: 'Spending phases were tied to one person’s age',
  legacyScenarioConverted: 'A scenario was rewritten in the present form',
  exampleContractsFollowPremiumField: 'Insurance contracts of the example follow its premium',
  exampleContractsLeftOut: 'Insurance contracts of the example were left out',
  exampleEnteredContractsNowPriced: 'Entered insurance contracts of the example are now priced',
  exampleEditedContractsKept: 'Edited insurance contracts of the example were kept',
};
