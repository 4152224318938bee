import type { InheritedAccountEvidence } from '#engine/ira/inherited/inheritedAccountYear.ts';
import type { InheritedAccount } from '#engine/model/inheritedAccount.ts';
import { inheritedRequirementKindLabel, noteForDisclosure } from './inheritedTexts.ts';

export interface InheritedYearRow {
  readonly year: number;
  readonly evidence: InheritedAccountEvidence;
}

/** Says what has to be withdrawn from an inherited account in a year: "Annual distribution". */
export function inheritedRequirementKindLabelForYear(
  inherited: InheritedAccount,
  { year, evidence }: InheritedYearRow,
  yearRows: readonly InheritedYearRow[],
): string {
  if (isSuccessorScopeEvidence(evidence)) return noteForDisclosure(SUCCESSOR_CLOCK);
  if (evidence.requirementKind === 'none') {
    // Not "No amount required", because the law may well require one.
    if (evidence.refusalReason !== undefined) return 'Not modeled';
    if (isSameYearTreatAsOwnDeferral(inherited, year)) {
      return 'Owner RMD rules apply from next year';
    }
    if (year >= treatAsOwnYear(inherited)) return 'Owner RMD rules apply from the election year.';
    if (isSpouseDeferralNoneEvidence(inherited, evidence)) {
      return `No amount required until ${firstCommencementYearAfter(year, yearRows) ?? 'commencement'}`;
    }
  }
  return inheritedRequirementKindLabel(evidence.requirementKind);
}

const SUCCESSOR_CLOCK = 'successor-clock-out-of-scope';

/**
 * Whether the beneficiary has died. Reads `refusalCode`, because `disclosures` can contain the same
 * code while the beneficiary is alive.
 */
export function isSuccessorScopeEvidence({ refusalCode }: InheritedAccountEvidence): boolean {
  return refusalCode === SUCCESSOR_CLOCK;
}

function isSameYearTreatAsOwnDeferral(inherited: InheritedAccount, year: number): boolean {
  return (
    year === treatAsOwnYear(inherited) &&
    year === inherited.ownerDeathYear &&
    inherited.beneficiary?.ownerYearOfDeathRmdSatisfied === true
  );
}

/**
 * The recorded year from which the spouse treats the account as their own. Infinity if no such
 * election, or no year for it, is recorded.
 */
function treatAsOwnYear({ beneficiary }: InheritedAccount): number {
  const isElected = beneficiary?.election === 'treat-as-own';
  return (isElected ? beneficiary.treatAsOwnElectionYear : undefined) ?? Number.POSITIVE_INFINITY;
}

/**
 * Whether the rules for a spouse who stays a beneficiary apply. They can let withdrawals begin
 * later.
 */
function isSpouseDeferralNoneEvidence(
  { beneficiary }: InheritedAccount,
  { regime }: InheritedAccountEvidence,
): boolean {
  return (
    regime === 'spouse-remain-beneficiary' ||
    (regime === 'roth-edb-life-expectancy' && beneficiary?.edbCategory === 'surviving-spouse')
  );
}

function firstCommencementYearAfter(
  year: number,
  yearRows: readonly InheritedYearRow[],
): number | undefined {
  return yearRows.find((row) => row.year > year && row.evidence.requirementKind !== 'none')?.year;
}
