/*
 * Turns the record of an inheritance into printable lines of the form "label: value". Two lines
 * about the owner come first, then the details of the beneficiary, and last who provided them.
 * Without a beneficiary, a single line that says so takes the place of the rest.
 */
import type { InheritedAccount } from '#engine/model/inheritedAccount.ts';

/** The main facts that the plan records about an inheritance, a line each. */
export function inheritedFactsFromAccount({
  inherited,
}: {
  readonly inherited: InheritedAccount;
}): readonly string[] {
  const { ownerDeathYear, decedentHadStartedRmds, beneficiary } = inherited;
  const owner = [
    `Owner death year: ${ownerDeathYear}`,
    `Owner had started RMDs: ${yesNo(decedentHadStartedRmds)}`,
  ];
  if (!beneficiary) return [...owner, 'Beneficiary details: not provided (planning estimate)'];

  const { election, provenance } = beneficiary;
  // The order of the keys is the order of the printed lines. A value of undefined drops its line,
  // which is why an election of 'none' becomes undefined, while `false` is kept and reads "no".
  const facts: Readonly<Record<string, string | number | boolean | undefined>> = {
    'Beneficiary class': beneficiary.beneficiaryClass,
    'EDB category': beneficiary.edbCategory,
    'Beneficiary birth year': beneficiary.beneficiaryBirthYear,
    'Sole beneficiary': beneficiary.soleBeneficiary,
    Election: election === 'none' ? undefined : election,
    'Treat-as-own election year': beneficiary.treatAsOwnElectionYear,
    'Spouse unlimited withdrawal right': beneficiary.spouseUnlimitedWithdrawalRight,
    'Owner birth year': beneficiary.ownerBirthYear,
    'Owner birth month': beneficiary.ownerBirthMonth,
    'Owner birth day': beneficiary.ownerBirthDay,
    'Year-of-death RMD satisfied': beneficiary.ownerYearOfDeathRmdSatisfied,
    'Roth 5-year start year': beneficiary.roth5YearStartYear,
  };
  // The date only qualifies the source, so without a source it is left out too.
  const { source, asOf } = provenance;
  return [
    ...owner,
    ...Object.entries(facts).flatMap(([label, fact]) =>
      fact === undefined ? [] : `${label}: ${typeof fact === 'boolean' ? yesNo(fact) : fact}`,
    ),
    ...(source ? [`Facts provided by ${source}${asOf ? `, as of ${asOf}` : ''}`] : []),
  ];
}

const yesNo = (fact: boolean) => (fact ? 'yes' : 'no');
