/*
 * Runs the inherited Roth pool schema on one valid pool with a single field replaced, and compares
 * the complete list of refusals, in order, with the expected one. The pool's `asOf` date makes
 * 2024 the latest conversion year allowed.
 */
import { describe, expect, it } from 'vitest';
import { inheritedRothTaxCharacterPoolSchema } from './inheritedRothPools.ts';

const pool = {
  beneficiaryPersonId: 'ann',
  decedentId: 'father',
  firstRothContributionTaxYear: 2010,
  remainingRegularContributionBasis: 'unknown',
  conversionLayers: [],
  priorDistributionsConsumedAmount: 0,
  provenance: { source: 'Custodian', asOf: '2024-06-30' },
};

/**
 * `change` is spread last, so it wins over the valid field. An empty result means that the pool
 * was accepted.
 */
function refusals(change: object): [path: string, message: string][] {
  const { error } = inheritedRothTaxCharacterPoolSchema.safeParse({ ...pool, ...change });
  return (error?.issues ?? []).map(({ path, message }) => [path.join('.'), message]);
}

const layers = (...years: number[]) =>
  years.map((conversionTaxYear) => ({
    conversionTaxYear,
    remainingAmount: 500,
    taxableAmount: 500,
  }));

describe('the conversion layers of a pool', () => {
  const outOfOrder =
    'inherited Roth conversion layers must be ordered oldest-first by conversionTaxYear';
  const tooLate = 'inherited Roth conversion layer year cannot be after provenance.asOf year';

  // A year is compared with the one just before it, even if that one was refused: in 2020, 2018,
  // 2019 only 2018 is out of order, since 2019 follows 2018. Equal years pass. One layer can break
  // both rules, as 2025 does after 2026.
  it.each<[years: number[], refused: [string, string][]]>([
    [[], []],
    [[2019, 2019, 2024], []],
    [[2020, 2018, 2019], [['conversionLayers.1.conversionTaxYear', outOfOrder]]],
    [
      [2026, 2025],
      [
        ['conversionLayers.0.conversionTaxYear', tooLate],
        ['conversionLayers.1.conversionTaxYear', outOfOrder],
        ['conversionLayers.1.conversionTaxYear', tooLate],
      ],
    ],
  ])('of %j: refused %j', (years, refused) => {
    expect(refusals({ conversionLayers: layers(...years) })).toEqual(refused);
  });

  it('may be unknown, but not left out', () => {
    expect(refusals({ conversionLayers: 'unknown' })).toEqual([]);
    expect(refusals({ conversionLayers: undefined })).toEqual([
      ['conversionLayers', 'Invalid input'],
    ]);
  });

  it('cannot have been taxed on more than they hold', () => {
    // The helper's layers hold 500 and were taxed on 500, which is allowed; one cent more is not.
    const conversionLayers = [{ ...layers(2019)[0], taxableAmount: 500.01 }];
    expect(refusals({ conversionLayers })).toEqual([
      [
        'conversionLayers.0.taxableAmount',
        'taxableAmount cannot exceed remainingAmount on an inherited Roth conversion layer',
      ],
    ]);
  });
});
