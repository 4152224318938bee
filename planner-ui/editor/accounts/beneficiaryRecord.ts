import type { InheritedAccount, InheritedBeneficiary } from '#engine/model/inheritedAccount.ts';
import { formatCivilDate } from '#engine/params/civilDates.ts';
import { setOrRemove } from './accountWrites.ts';

type BeneficiaryClass = InheritedBeneficiary['beneficiaryClass'];
type Category = NonNullable<InheritedBeneficiary['edbCategory']>;
type Election = NonNullable<InheritedBeneficiary['election']>;

/** Facts about the original owner, which are true whoever the beneficiary is. */
const OWNER_FACTS = [
  'ownerBirthYear',
  'ownerBirthMonth',
  'ownerBirthDay',
  'ownerYearOfDeathRmdSatisfied',
  'roth5YearStartYear',
] as const;

/**
 * Starts a new record, because another class means another beneficiary. Keeps only the facts about
 * the original owner and their source.
 */
export function beneficiaryWithClass(
  beneficiaryClass: BeneficiaryClass,
  prior?: InheritedBeneficiary,
): InheritedBeneficiary {
  const record: InheritedBeneficiary = {
    beneficiaryClass,
    provenance: prior?.provenance ?? { source: 'user-entered', asOf: localCalendarDateIso() },
  };
  for (const fact of OWNER_FACTS) setOrRemove(record, fact, prior?.[fact]);
  return record;
}

export function localCalendarDateIso(): string {
  const now = new Date();
  return formatCivilDate({
    year: now.getFullYear(),
    month: now.getMonth() + 1,
    day: now.getDate(),
  });
}

export function beneficiaryWithFact<Fact extends keyof InheritedBeneficiary>(
  record: InheritedBeneficiary,
  fact: Fact,
  value: InheritedBeneficiary[Fact] | undefined,
): InheritedBeneficiary {
  const changed = { ...record };
  setOrRemove(changed, fact, value);
  return changed;
}

export function beneficiaryWithCategory(
  record: InheritedBeneficiary,
  edbCategory: Category,
): InheritedBeneficiary {
  const changed = { ...record, edbCategory };
  delete changed.election;
  delete changed.treatAsOwnElectionYear;
  if (edbCategory !== 'surviving-spouse') delete changed.spouseUnlimitedWithdrawalRight;
  return changed;
}

/**
 * Records whether the beneficiary is the only one. If not, also removes the election to treat the
 * account as their own, which only a sole beneficiary can make.
 */
export function beneficiaryWithSoleAnswer(
  record: InheritedBeneficiary,
  soleBeneficiary: boolean,
): InheritedBeneficiary {
  const changed = { ...record, soleBeneficiary };
  if (soleBeneficiary || record.election !== 'treat-as-own') return changed;
  delete changed.election;
  return withoutTreatAsOwnFacts(changed);
}

export function beneficiaryWithElection(
  record: InheritedBeneficiary,
  election: Election,
): InheritedBeneficiary {
  const changed = { ...record, election };
  return election === 'treat-as-own' ? changed : withoutTreatAsOwnFacts(changed);
}

function withoutTreatAsOwnFacts(record: InheritedBeneficiary): InheritedBeneficiary {
  const changed = { ...record };
  delete changed.treatAsOwnElectionYear;
  delete changed.spouseUnlimitedWithdrawalRight;
  return changed;
}

/** What a designated individual may choose. `none` alone means that there is no choice. */
export function electionChoices({
  beneficiary,
  decedentHadStartedRmds,
}: InheritedAccount): readonly Election[] {
  const { edbCategory = 'none', soleBeneficiary } = beneficiary ?? {};
  const choices: Election[] = ['none'];
  if (edbCategory === 'surviving-spouse') {
    choices.push('remain-beneficiary');
    if (soleBeneficiary) choices.push('treat-as-own');
  }
  if (edbCategory !== 'none' && !decedentHadStartedRmds) choices.push('ten-year-election');
  return choices;
}

/**
 * Records whether the original owner had started required distributions. Removes from the
 * beneficiary's record what applies only to the opposite case.
 */
export function inheritedWithStartedRmds(
  inherited: InheritedAccount,
  decedentHadStartedRmds: boolean,
): InheritedAccount {
  const changed = { ...inherited, decedentHadStartedRmds };
  const { beneficiary } = inherited;
  if (!beneficiary) return changed;
  if (!decedentHadStartedRmds) {
    changed.beneficiary = beneficiaryWithFact(
      beneficiary,
      'ownerYearOfDeathRmdSatisfied',
      undefined,
    );
  } else if (beneficiary.election === 'ten-year-election') {
    changed.beneficiary = beneficiaryWithFact(beneficiary, 'election', undefined);
  }
  return changed;
}
