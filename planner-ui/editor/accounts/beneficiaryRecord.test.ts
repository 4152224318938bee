/*
 * Checks the functions that change one answer in an inherited account's beneficiary record, above
 * all which other answers go with it. The fixtures build on one another: `person` holds the class
 * and its source, `spouse` adds a full treat-as-own election, and two stripped copies serve as
 * expected results. The functions return new objects, so no test alters a fixture that another one
 * uses.
 */
import { expect, test } from 'vitest';
import type { InheritedBeneficiary } from '#engine/model/inheritedAccount.ts';
import {
  beneficiaryWithCategory,
  beneficiaryWithClass,
  beneficiaryWithElection,
  beneficiaryWithSoleAnswer,
  electionChoices,
  inheritedWithStartedRmds,
} from './beneficiaryRecord.ts';

const provenance = { source: 'custodian', asOf: '2026-01-02' };

const ownerFacts = {
  ownerBirthYear: 1950,
  ownerBirthMonth: 2,
  ownerBirthDay: 3,
  ownerYearOfDeathRmdSatisfied: false,
  roth5YearStartYear: 2001,
};

const person = { beneficiaryClass: 'designated-individual', provenance } as const;

/** A surviving spouse who takes the account over. */
const spouse: InheritedBeneficiary = {
  ...person,
  edbCategory: 'surviving-spouse',
  beneficiaryBirthYear: 1952,
  soleBeneficiary: true,
  election: 'treat-as-own',
  treatAsOwnElectionYear: 2026,
  spouseUnlimitedWithdrawalRight: true,
};

/**
 * Takes out the election and its year but leaves the withdrawal right. The next line drops that
 * too, which gives the record expected once treat-as-own no longer applies.
 */
const { election: _, treatAsOwnElectionYear: __, ...undecided } = spouse;
const { spouseUnlimitedWithdrawalRight: ___, ...plainSpouse } = undecided;

test('keeps of another class what is known of the owner, and who said so', () => {
  expect(beneficiaryWithClass('trust', { ...spouse, ...ownerFacts })).toEqual({
    beneficiaryClass: 'trust',
    provenance,
    ...ownerFacts,
  });
  // The `sv` locale writes a date as 2026-01-02 and uses local time, like the code under test.
  // `toISOString` would give the UTC day, which is another one for some hours.
  const asOf = new Date().toLocaleDateString('sv');
  expect(beneficiaryWithClass('estate')).toEqual({
    beneficiaryClass: 'estate',
    provenance: { source: 'user-entered', asOf },
  });
});

test('drops an election with the facts that it rests on', () => {
  expect(beneficiaryWithCategory(spouse, 'disabled')).toEqual({
    ...plainSpouse,
    edbCategory: 'disabled',
  });
  expect(beneficiaryWithSoleAnswer(spouse, false)).toEqual({
    ...plainSpouse,
    soleBeneficiary: false,
  });
  // Remaining a beneficiary does not depend on being the only one, so this election outlives a
  // false answer.
  const waiting = { ...plainSpouse, election: 'remain-beneficiary' } as const;
  expect(beneficiaryWithSoleAnswer(waiting, false)).toMatchObject({
    election: 'remain-beneficiary',
  });
  expect(beneficiaryWithElection(spouse, 'none')).toEqual({ ...plainSpouse, election: 'none' });
  expect(beneficiaryWithElection(waiting, 'treat-as-own').election).toBe('treat-as-own');
});

// A spouse who is not sole loses only treat-as-own, and started RMDs take away only the ten-year
// election. The choices are compared as one joined string, so their order counts.
test.each([
  ['surviving-spouse', true, false, 'none,remain-beneficiary,treat-as-own,ten-year-election'],
  ['surviving-spouse', false, false, 'none,remain-beneficiary,ten-year-election'],
  ['surviving-spouse', true, true, 'none,remain-beneficiary,treat-as-own'],
  ['disabled', true, false, 'none,ten-year-election'],
  ['disabled', true, true, 'none'],
  ['none', true, false, 'none'],
] as const)('offers “%s”, sole %s, RMDs started %s: %s', (...facts) => {
  const [edbCategory, soleBeneficiary, decedentHadStartedRmds, choices] = facts;
  const beneficiary = { ...person, edbCategory, soleBeneficiary };
  const inherited = { ownerDeathYear: 2025, decedentHadStartedRmds, beneficiary };
  expect(electionChoices(inherited).join()).toBe(choices);
});

test('drops answers that fit only an owner who had, or had not, started distributions', () => {
  const elected = { ...plainSpouse, election: 'ten-year-election' } as const;
  const before = { ownerDeathYear: 2025, decedentHadStartedRmds: false };
  const after = { ownerDeathYear: 2025, decedentHadStartedRmds: true };
  expect(inheritedWithStartedRmds({ ...before, beneficiary: elected }, true)).toEqual({
    ...after,
    beneficiary: plainSpouse,
  });
  // The result must be `spouse` itself: the answer about the owner's last distribution goes, while
  // the election stays.
  const answered = { ...spouse, ownerYearOfDeathRmdSatisfied: true };
  expect(inheritedWithStartedRmds({ ...after, beneficiary: answered }, false)).toEqual({
    ...before,
    beneficiary: spouse,
  });
  expect(inheritedWithStartedRmds(before, true)).toEqual(after);
});
