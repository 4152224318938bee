/*
 * Tests which inherited IRAs are held against each other, and on which facts. A case adds three
 * accounts to the sample, the first unchanged and the other two with the given changes, and lists
 * the expected issues in their exact order.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

const beneficiary = {
  beneficiaryClass: 'estate',
  soleBeneficiary: false,
  provenance: { source: 'Will', asOf: '2024-01-01' },
};
const inherited = {
  decedentId: 'mother',
  ownerDeathYear: 2023,
  decedentHadStartedRmds: false,
  beneficiary,
};
const ira = {
  name: 'From mother',
  ownerPersonId: 'ann',
  annualReturnPct: null,
  type: 'traditional',
  kind: 'ira',
  balance: 50_000,
  annualContribution: 0,
  inherited,
};
/**
 * Changes single facts inside `inherited`. A plain `{ inherited: facts }` would replace the whole
 * record and lose the decedent, which decides the pool.
 */
const told = (facts: JsonRecord) => ({ inherited: { ...inherited, ...facts } });
/**
 * Lacks `soleBeneficiary` altogether, to show that a fact left out differs from one stated as
 * false.
 */
const { soleBeneficiary: _, ...untold } = beneficiary;

/**
 * Takes the indexes in the order of reporting, which goes by equal facts and not by row. If the
 * second account alone differs, 10 and 12 agree and come first, then 11.
 */
const inconsistent = (...indexes: number[]) =>
  indexes.map(
    (index) =>
      `accounts.${index}.inherited.decedentId: inherited IRAs in the same payee/decedent/type aggregation pool must carry consistent death and beneficiary schedule facts`,
  );

// The sample has ten accounts, so the three inherited ones have the indexes 10 to 12.
it.each<[what: string, second: JsonRecord, third: JsonRecord, issues: string[]]>([
  ['that agree', {}, {}, []],
  [
    'that agree by different papers',
    told({ beneficiary: { ...beneficiary, provenance: { source: 'Bank', asOf: '2025-01-01' } } }),
    {},
    [],
  ],
  ['of different years', told({ ownerDeathYear: 2022 }), {}, inconsistent(10, 12, 11)],
  ['that leave a fact out', told({ beneficiary: untold }), {}, inconsistent(10, 12, 11)],
  ['without a beneficiary', told({ beneficiary: undefined }), {}, inconsistent(10, 12, 11)],
  [
    'of two payees',
    { ownerPersonId: 'ben', ...told({ ownerDeathYear: 2022 }) },
    { ownerPersonId: 'ben' },
    inconsistent(11, 12),
  ],
  [
    'of different kinds, decedents or plans',
    { type: 'roth', ...told({ ownerDeathYear: 2022 }) },
    { kind: 'employer', ...told({ ownerDeathYear: 2022 }) },
    [],
  ],
  [
    'of different decedents',
    told({ decedentId: 'father', ownerDeathYear: 2022 }),
    told({ decedentId: undefined, ownerDeathYear: 2022 }),
    [],
  ],
])('inherited IRAs %s', (_what, second, third, issues) => {
  const accounts = { a: ira, b: { ...ira, ...second }, c: { ...ira, ...third } };
  expect(issuesOf({ accounts })).toEqual(issues);
});
