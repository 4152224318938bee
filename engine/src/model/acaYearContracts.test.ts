/*
 * Parses contracts of both forms and compares either the parsed result or the list of issues. A
 * complete stated contract and a complete `premiumField` contract serve as the starting points,
 * and the cases change one thing in a copy of them. The last table covers the rules that span
 * several rows, where the order of the issues counts as well.
 */
import { describe, expect, it } from 'vitest';
import { acaYearContractSchema } from './acaYearContracts.ts';

const month = (premium: number) => Array.from({ length: 12 }, () => premium);
const member = (personId: string, relationship: string) => ({
  personId,
  relationship,
  requiredToFile: 'required',
  magi: 0,
});
const covered = (personId: string) => ({
  personId,
  enrollmentPremiumByMonth: month(700),
  slcspBenchmarkPremiumByMonth: month(650),
});
/**
 * One answer is `unsupported` on purpose: the schema accepts it, and refuses just a missing or
 * unknown answer.
 */
const returnFacts = {
  taxExemptInterest: { state: 'known', amount: 300 },
  foreignExclusionAddback: { state: 'notApplicable', amount: null },
  assertions: {
    coverageEligibility: 'supported',
    form8814: 'notApplicable',
    specialAllocation: 'notApplicable',
    marriedFilingSeparatelyException: 'notApplicable',
    selfEmployedHealthInsuranceDeduction: 'unsupported',
    otherMaterialFacts: 'none',
  },
};
const stated = {
  year: 2027,
  fplRegion: 'contiguous',
  taxFamilyMembers: [member('alex', 'primary'), member('kim', 'spouse')],
  coveredMembers: [covered('alex')],
  ...returnFacts,
};
/**
 * The year is split off so that `premiumBasis` can be put right after it, where the schema has it.
 * The order test compares text and would fail otherwise.
 */
const { year, ...statedFacts } = stated;
const premiumField = { year, premiumBasis: 'premiumField', ...returnFacts };

/**
 * One "path: message" text for each issue, or undefined if the contract is accepted.
 */
const refusals = (contract: unknown) =>
  acaYearContractSchema
    .safeParse(contract)
    .error?.issues.map(({ path, message }) => `${path.join('.')}: ${message}`);

describe('a marketplace contract', () => {
  it.each([stated, { year, premiumBasis: 'stated', ...statedFacts }, premiumField])(
    'is kept as given, in its order (%#)',
    (contract) => {
      // Only the top level is reversed. Comparing JSON text then shows that parsing restores the
      // order of the schema, which `toEqual` would not notice.
      const shuffled = Object.fromEntries(Object.entries(contract).reverse());
      expect(JSON.stringify(acaYearContractSchema.parse(shuffled))).toBe(JSON.stringify(contract));
    },
  );

  it('holds no roster or region where they follow from the plan', () => {
    // The issue for an unknown member has an empty path, so the name is looked for in the message.
    expect(refusals({ ...premiumField, fplRegion: 'alaska' })).toEqual([
      expect.stringContaining('"fplRegion"'),
    ]);
    // A stated contract is not strict: the unknown `note` is dropped without an issue.
    expect(acaYearContractSchema.parse({ ...stated, note: '' })).toEqual(stated);
  });

  // The last two rows have 11 and 13 months instead of 12.
  it.each([
    { taxExemptInterest: { state: 'known', amount: null } },
    { taxExemptInterest: { state: 'unknown', amount: 0 } },
    { foreignExclusionAddback: { state: 'notApplicable' } },
    { assertions: { ...returnFacts.assertions, form8814: undefined } },
    { taxFamilyMembers: [] },
    { coveredMembers: [] },
    { coveredMembers: [{ ...covered('alex'), enrollmentPremiumByMonth: month(700).slice(1) }] },
    { coveredMembers: [{ ...covered('alex'), slcspBenchmarkPremiumByMonth: [...month(0), 0] }] },
  ])('is refused with an answer missing or out of form (%#)', (change) => {
    // Each row changes a single member, and the path of the first issue has to begin with its
    // name.
    const [member] = Object.keys(change);
    expect(refusals({ ...stated, ...change })?.[0]).toMatch(new RegExp(`^${member}`));
  });

  const UNIQUE = 'tax-family member ids must be unique';
  const ONE_PRIMARY = 'taxFamilyMembers: an ACA tax family requires exactly one primary';

  // A repeated id is reported at each row after the first. The second `kim` breaks two rules and
  // gets two issues, uniqueness first.
  it.each([
    [
      ['primary alex', 'spouse alex', 'dependent alex'],
      ['alex'],
      [`taxFamilyMembers.1.personId: ${UNIQUE}`, `taxFamilyMembers.2.personId: ${UNIQUE}`],
    ],
    [['primary alex', 'primary kim'], ['alex'], [ONE_PRIMARY]],
    [['spouse alex'], ['alex'], [ONE_PRIMARY]],
    [
      ['primary alex'],
      ['kim', 'alex', 'kim'],
      [
        'coveredMembers.0.personId: a covered member must belong to the ACA tax family',
        'coveredMembers.2.personId: covered member ids must be unique',
        'coveredMembers.2.personId: a covered member must belong to the ACA tax family',
      ],
    ],
  ])('covers members of one tax family: %j, %j', (family, coveredIds, expected) => {
    const taxFamilyMembers = family.map((text) => {
      const [relationship = '', personId = ''] = text.split(' ');
      return member(personId, relationship);
    });
    const coveredMembers = coveredIds.map(covered);
    expect(refusals({ ...stated, taxFamilyMembers, coveredMembers })).toEqual(expected);
  });
});
