import { expect, test } from 'vitest';
import { ANN, projected } from '#engine/projection/simulate/testing/projected.ts';
import { stateTaxNotes } from './stateTaxNotes.ts';

const notesIn = (state: string, stated: object) =>
  stateTaxNotes(
    projected(
      {
        household: { state, people: [{ ...ANN, dob: '1953-05-10' }] },
        incomes: [
          {
            type: 'socialSecurity',
            id: 'benefit',
            personId: 'ann',
            piaMonthly: 2_500,
            earnings: null,
            claimAge: { years: 66, months: 0 },
          },
        ],
        accounts: [
          { id: 'ira', type: 'traditional', kind: 'ira', balance: 900_000, annualContribution: 0 },
        ],
        expenses: { baseAnnual: 40_000 },
        stateTaxFacts: {
          householdYearFacts: [{ year: 2026, ...stated }],
          hsaYearEvidence: [],
          iraBasisYearEvidence: [],
        },
      },
      { horizonEndYear: 2026 },
    ).years,
  );

test.each([
  ['IL', /^Illinois: /, { exemptionTaxpayerCount: 1, exemptionDependentCount: 0 }],
  ['WI', /^Wisconsin: /, { exemptionTaxpayerCount: 1, exemptionDependentCount: 0 }],
  ['WV', /^West Virginia: /, { federalExemptionCount: { known: true, value: 1 } }],
  ['OR', /^Oregon: /, { oregonHouseholdIncome: 60_000 }],
  ['VT', /^Vermont: /, { vermontRetirementElection: 'socialSecurity' }],
])('a household in %s hears what to enter, until it has', (state, note, facts) => {
  expect(notesIn(state, {})).toEqual([expect.stringMatching(note)]);
  expect(notesIn(state, facts)).toEqual([]);
});

test('what no entry can settle is left to the record', () => {
  expect(notesIn('MT', {})).toEqual([]);
});
