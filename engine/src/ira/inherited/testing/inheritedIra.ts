import type { InheritedAccount, InheritedBeneficiary } from '../../../model/inheritedAccount.ts';

/** Undefined removes a default, as if the plan did not state that fact. */
type Changes<Facts> = { readonly [Name in keyof Facts]?: Facts[Name] | undefined };

/**
 * The facts about an IRA that a grown child inherited, with the given changes. The owner was born
 * in 1952 and died in 2022, before any required distribution.
 */
export function inheritedIra(
  beneficiary: Changes<InheritedBeneficiary> = {},
  account: Changes<InheritedAccount> = {},
): InheritedAccount {
  const facts: Changes<InheritedAccount> = {
    ownerDeathYear: 2022,
    decedentHadStartedRmds: false,
    beneficiary: {
      beneficiaryClass: 'designated-individual',
      edbCategory: 'none',
      beneficiaryBirthYear: 1980,
      soleBeneficiary: true,
      ownerBirthYear: 1952,
      provenance: { source: 'Custodian', asOf: '2026-01-05' },
      ...beneficiary,
    } as InheritedBeneficiary,
    ...account,
  };
  return facts as InheritedAccount;
}
