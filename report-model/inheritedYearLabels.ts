import type { InheritedAccountEvidence } from '#engine/ira/inherited/inheritedAccountYear.ts';
import type { InheritedAccount } from '#engine/model/inheritedAccount.ts';
import { inheritedRequirementKindLabel, noteForDisclosure } from './inheritedTexts.ts';

export interface InheritedYearRow {
  readonly year: number;
  readonly evidence: InheritedAccountEvidence;
}

/** What has to come out in a year, or from when on. */
export function inheritedRequirementKindLabelForYear(
  inherited: InheritedAccount,
  { year, evidence }: InheritedYearRow,
  yearRows: readonly InheritedYearRow[],
): string {
  if (isSuccessorScopeEvidence(evidence)) return noteForDisclosure(SUCCESSOR_CLOCK);
  if (evidence.requirementKind === 'none') {
    // The law may well require something.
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

/** The beneficiary has died. The disclosure of the same name also stands on years before that. */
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

/** From when on the account is the spouse's own; never, where no such election is recorded. */
function treatAsOwnYear({ beneficiary }: InheritedAccount): number {
  const isElected = beneficiary?.election === 'treat-as-own';
  return (isElected ? beneficiary.treatAsOwnElectionYear : undefined) ?? Number.POSITIVE_INFINITY;
}

/** A spouse may wait until the owner would have had to begin. */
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
