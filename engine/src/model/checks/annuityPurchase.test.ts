/*
 * Runs plans with a changed annuity purchase through the model's checks and compares the full list
 * of issues, in order, with the expected one. Each row overlays its changes on a qualified
 * purchase from the IRA in 2030, so it states just what differs. The first table varies the source
 * of the money, its owner and the year; the second moves the start age across its limits.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

// Ann was born in May 1964 and plans to 2059, Ben in December 1962 and to 2052.
const purchase = {
  year: 2030,
  premium: 50_000,
  fundingAccountId: 'ira',
  taxQualification: 'qualified',
};
/**
 * The check looks at whether `inherited` is set, not at its contents, so these facts merely make
 * the account an inherited one.
 */
const inherited = { ownerDeathYear: 2020, decedentHadStartedRmds: true };

/**
 * Issue paths use positions: the 7 is the annuity's place in the plan's account list.
 */
const UNFUNDED =
  'accounts.7.purchase.fundingAccountId: annuity purchase must be funded from another existing account';
const NOT_FROM_OWN_IRA =
  'accounts.7.purchase.fundingAccountId: a qualified annuity purchase must be funded from a traditional account you own (inherited IRA dollars stay in the inherited account)';
const NOT_FROM_SAVINGS =
  'accounts.7.purchase.fundingAccountId: a non-qualified annuity purchase must be funded from cash, taxable, or equity-comp savings';

it.each<[what: string, purchase: JsonRecord, issues: string[], ira?: JsonRecord]>([
  ['an own IRA', {}, []],
  ['nowhere', { fundingAccountId: 'nowhere' }, [UNFUNDED]],
  ['the annuity itself', { fundingAccountId: 'annuity' }, [UNFUNDED]],
  ['savings, as if from an IRA', { fundingAccountId: 'savings' }, [NOT_FROM_OWN_IRA]],
  ['an inherited IRA', {}, [NOT_FROM_OWN_IRA], { inherited }],
  ['savings', { fundingAccountId: 'savings', taxQualification: 'nonQualified' }, []],
  ['an IRA, as if from savings', { taxQualification: 'nonQualified' }, [NOT_FROM_SAVINGS]],
  [
    'savings, as a QLAC',
    { fundingAccountId: 'shares', taxQualification: 'nonQualified', qlac: true },
    ['accounts.7.purchase.qlac: a QLAC must be a qualified (traditional-funded) purchase'],
  ],
  [
    'the IRA of a husband who is alive',
    { year: 2052 },
    [
      "accounts.7.ownerPersonId: an annuity bought from an IRA or 401(k) belongs to that account's owner: make Ben its annuitant, or buy it from one of Ann's own accounts",
    ],
    { ownerPersonId: 'ben' },
  ],
  ['the IRA of a husband who has died', { year: 2053 }, [], { ownerPersonId: 'ben' }],
  ['an IRA in the last year of life', { year: 2059 }, []],
  [
    'an IRA after death',
    { year: 2060 },
    [
      "accounts.7.ownerPersonId: Ann's planning age ends in 2059, so an annuity bought in 2060 on Ann's life would never pay: name a person who is alive in 2060, or buy it in 2059 or earlier",
    ],
  ],
])('an annuity bought from %s', (_what, changes, issues, ira = {}) => {
  const annuity = { purchase: { ...purchase, ...changes } };
  expect(issuesOf({ accounts: { annuity, ira } })).toEqual(issues);
});

/**
 * Both texts stop before the age, because the limit and the advice after it differ from row to
 * row.
 */
const QLAC_TOO_LATE =
  "accounts.7.startAge: a QLAC must commence by the first of the month after the owner's 85th birthday: it must start paying by age";
const TOO_LATE =
  "accounts.7.startAge: a qualified annuity purchase that is not a QLAC cannot defer past the owner's required beginning date: it must start paying by age";

// Ann's limit without a QLAC is 76, so 76 passes and 77 fails. Her QLAC passes at 85 and fails at
// 86, but Ben may start at 86: his birthday is in December, so the first of the next month falls
// in the year he turns 86. A purchase in 2054, when Ann turns 90, raises the other limit to 90.
it.each<[startAge: number, purchase: JsonRecord, issues: string[], owner?: string]>([
  [76, {}, []],
  [
    77,
    {},
    [
      `${TOO_LATE} 76 (lower "Start age", or tick "QLAC (qualified longevity annuity)" — a QLAC may start as late as age 85)`,
    ],
  ],
  [
    86,
    {},
    [
      `${TOO_LATE} 76 (lower "Start age"; ticking "QLAC (qualified longevity annuity)" would not help, because a QLAC must start paying by age 85)`,
    ],
  ],
  [85, { qlac: true }, []],
  [
    86,
    { qlac: true },
    [
      `${QLAC_TOO_LATE} 85 (lower "Start age"; unticking "QLAC (qualified longevity annuity)" would not help, because a qualified purchase that is not a QLAC must start paying by age 76)`,
    ],
  ],
  [
    90,
    { qlac: true, year: 2054 },
    [
      `${QLAC_TOO_LATE} 85 (lower "Start age", or untick "QLAC (qualified longevity annuity)" — a qualified purchase that is not a QLAC may start as late as age 90 here)`,
    ],
  ],
  [86, { qlac: true }, [], 'ben'],
  [90, { taxQualification: 'nonQualified', fundingAccountId: 'savings' }, []],
])('an annuity that pays from age %i, %o', (startAge, changes, issues, ownerPersonId = 'ann') => {
  const annuity = { ownerPersonId, startAge, purchase: { ...purchase, ...changes } };
  // The IRA gets the same owner as the annuity; otherwise Ben's row would also fail the check on
  // who owns the funding account.
  expect(issuesOf({ accounts: { annuity, ira: { ownerPersonId } } })).toEqual(issues);
});
