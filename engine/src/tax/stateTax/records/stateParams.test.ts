import { describe, expect, test } from 'vitest';
import { modeledStateCodes, stateParamsFor } from './stateParams.ts';
import type { StateRecord } from './stateRecord.ts';

describe('stateParamsFor', () => {
  test('reads a code in any letter case, and knows no territories', () => {
    expect(stateParamsFor('va', 2026)?.name).toBe('Virginia');
    expect(stateParamsFor('VA', 2026)).toBe(stateParamsFor('va', 2026));
    expect(stateParamsFor('PR', 2026)).toBeUndefined();
    expect(stateParamsFor('', 2026)).toBeUndefined();
  });

  test('answers years before 2026 with its records', () => {
    expect(stateParamsFor('RI', 2020)).toEqual(stateParamsFor('RI', 2026));
  });

  test('hands out records that no caller can change', () => {
    const georgia = stateParamsFor('GA', 2027);
    expect(() => Object.assign(georgia ?? {}, { hasIncomeTax: false })).toThrow(TypeError);
    expect(() => Object.assign(georgia?.retirementPrivate ?? {}, { capPerPerson: 0 })).toThrow(
      TypeError,
    );
  });

  const cases: [name: string, code: string, year: number, expected: Partial<StateRecord>][] = [
    ['has no Washington income tax through 2027', 'WA', 2027, { hasIncomeTax: false }],
    [
      'starts the Washington tax in 2028',
      'WA',
      2028,
      {
        hasIncomeTax: true,
        taxesSocialSecurity: true,
        capitalGainsTaxablePct: 0,
        standardDeduction: { single: 1_000_000, marriedFilingJointly: 1_000_000 },
      },
    ],
    [
      'changes both retirement buckets under one shared rule',
      'GA',
      2027,
      {
        retirementPrivate: { kind: 'capped', capPerPerson: 70_000, minAge: 65 },
        retirementPublic: { kind: 'capped', capPerPerson: 70_000, minAge: 65 },
        retirementRuleShared: true,
      },
    ],
    [
      'exempts public pensions apart where the law does',
      'NY',
      2026,
      {
        retirementPrivate: { kind: 'capped', capPerPerson: 20_000, minAge: 59.5 },
        retirementPublic: { kind: 'full' },
        retirementRuleShared: false,
      },
    ],
  ];
  test.each(cases)('%s', (_name, code, year, expected) => {
    expect(stateParamsFor(code, year)).toMatchObject(expected);
  });

  test.each<[code: string, firstYearWithout: number, field: keyof StateRecord]>([
    ['CO', 2029, 'militaryRetirementExclusion'],
    ['DC', 2030, 'standardDeductionStatutoryIndexing'],
  ])('takes a repealed rule away: %s in %i, %s', (code, firstYearWithout, field) => {
    expect(stateParamsFor(code, firstYearWithout - 1)).toHaveProperty(field);
    expect(stateParamsFor(code, firstYearWithout)).not.toHaveProperty(field);
  });
});

describe('modeledStateCodes', () => {
  test('lists the states and the District of Columbia', () => {
    const codes = modeledStateCodes();
    expect(codes).toHaveLength(51);
    expect(codes.slice(0, 2)).toEqual(['AK', 'AL']);
  });
});
