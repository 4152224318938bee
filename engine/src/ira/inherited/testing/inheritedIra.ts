import type { InheritedAccount, InheritedBeneficiary } from '../../../model/inheritedAccount.ts';

/**
 * A member that is undefined takes the place of the default, as if the plan did not state that
 * fact.
 */
type Changes<Facts> = { readonly [Name in keyof Facts]?: Facts[Name] | undefined };

/**
 * What a plan says of an IRA that a grown child inherited from an owner who was born in 1952 and
 * died in 2022, before any required distribution; with other facts where given.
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
