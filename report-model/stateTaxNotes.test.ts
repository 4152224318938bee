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
  ['IL', /^Illinois: /, { exemptionDependentCount: 0 }],
  ['WI', /^Wisconsin: /, { exemptionDependentCount: 0 }],
  ['WV', /^West Virginia: /, { exemptionDependentCount: 0 }],
])('a household in %s hears what to enter, until it has', (state, note, facts) => {
  expect(notesIn(state, {})).toEqual([expect.stringMatching(note)]);
  expect(notesIn(state, facts)).toEqual([]);
});

test.each(['MT', 'OR', 'VT'])('%s takes nothing for granted that the year tells', (state) => {
  expect(notesIn(state, {})).toEqual([]);
});
