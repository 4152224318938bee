/*
 * Parses retirement rows and compares the paths of all issues, in order, with the members expected
 * to be refused. An empty list means that the row is accepted.
 */
import { expect, test } from 'vitest';
import { accountSchema } from './accounts.ts';

const roth = {
  id: 'a',
  name: 'Account',
  ownerPersonId: 'ann',
  annualReturnPct: null,
  type: 'roth',
  kind: 'ira',
  balance: 100,
  annualContribution: 0,
};
const employerMatch = { matchPct: 50, capPctOfPay: 6 };
const traditional = { ...roth, type: 'traditional' };
/**
 * Has no `beneficiary`, and the decedent had started distributions. A traditional row may be
 * inherited like this, while a Roth row breaks two rules at once and must report both.
 */
const bareInheritance = { ownerDeathYear: 2022, decedentHadStartedRmds: true };

test.each<[row: object, refused: string[]]>([
  [roth, []],
  [{ ...roth, type: undefined }, ['type']],
  [{ ...roth, type: 'brokerage' }, ['type']],
  [
    { ...traditional, employerPlanType: '403b', employerMatch },
    ['employerPlanType', 'employerMatch'],
  ],
  [{ ...traditional, kind: 'employer', employerPlanType: '403b', employerMatch }, []],
  [{ ...roth, employerMatch }, ['employerMatch']],
  [{ ...traditional, inherited: bareInheritance }, []],
  [
    { ...roth, inherited: bareInheritance },
    ['inherited.beneficiary', 'inherited.decedentHadStartedRmds'],
  ],
])('%j: refused at %j', (row, refused) => {
  const issues = accountSchema.safeParse(row).error?.issues ?? [];
  expect(issues.map(({ path }) => path.join('.'))).toEqual(refused);
});
