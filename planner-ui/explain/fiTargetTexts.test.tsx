import { expect, test } from 'vitest';
import type { FiTargetBasisFacts } from '#report-model/fiTargetBasis.ts';
import { coastFireHorizonYear, fiReachedPhrase, fiTargetBasisSentence } from './fiTargetTexts.ts';

const single: FiTargetBasisFacts = {
  spendingYear: 2040,
  spendingSource: 'projection',
  withdrawalRatePct: 3.5,
  personName: 'Ann',
  retirementYear: 2040,
  retirementRule: 'retirementAge',
  personLastYearAlive: 2070,
  householdSize: 1,
  conversionExecuted: false,
  notRetiring: [],
};
const couple = { ...single, householdSize: 2 };
const working = (personName: string) =>
  ({ personName, rule: 'wagesEnd', year: 2061, lastYearAlive: 2060 }) as const;
const price = (why: string) =>
  `The FI target is 2040's spending, tax and penalties (${why}), in today's dollars, divided by your 3.5% withdrawal rate.`;

test.each<[string, FiTargetBasisFacts, string]>([
  ['one person', single, price('the year you retire')],
  ['two who retire', couple, price('the year Ann retires, the later of your two retirements')],
  [
    'one of two who works on',
    { ...couple, notRetiring: [working('Ben')] },
    price("the year Ann retires; Ben works through the plan, so FI is priced on Ann's retirement"),
  ],
  [
    'nobody who retires',
    {
      ...couple,
      spendingSource: 'noRetirementInPlan',
      notRetiring: [working('Ann'), working('Ben')],
    },
    'No FI target is priced: Ann works through the plan and Ben works through the plan, and there is no retirement year to price.',
  ],
  [
    'one person who works on',
    { ...single, spendingSource: 'noRetirementInPlan', notRetiring: [working('Ann')] },
    'No FI target is priced: you work through the plan and there is no retirement year to price.',
  ],
  [
    'no projected year',
    { ...single, spendingYear: null },
    'The FI target is your base annual spending divided by your 3.5% withdrawal rate.',
  ],
  [
    'conversions that never go through',
    { ...single, spendingSource: 'conversionFreeProjection' },
    `${price('the year you retire')} Your plan asks to convert to Roth, but no conversion goes through, so there is no conversion tax in 2040 to leave out.`,
  ],
  [
    'conversions left out',
    { ...single, spendingSource: 'conversionFreeProjection', conversionExecuted: true },
    `${price('the year you retire')} Your plan converts to Roth, and a conversion's tax, with what it costs in later years such as a higher Medicare premium, is paid once, so 2040 is priced as if you had not converted.`,
  ],
  [
    'conversions counted in',
    { ...single, spendingSource: 'conversionTaxIncluded', conversionExecuted: true },
    `${price('the year you retire')} It includes what your Roth conversions cost in 2040.`,
  ],
])('explains the target of %s', (_, facts, sentence) => {
  expect(fiTargetBasisSentence(facts)).toBe(sentence);
});

test('tells when independence is reached, and whose age it counts', () => {
  expect(fiReachedPhrase(2035, 58, couple)).toBe('2035, when Ann is 58');
  expect(fiReachedPhrase(2035, 58, { ...couple, personName: 'Me' })).toBe('2035, when you are 58');
  expect(fiReachedPhrase(2035, 58, single)).toBe('2035, at age 58');
});

test.each<[Partial<FiTargetBasisFacts>, number | null]>([
  [{}, 2040],
  [{ retirementRule: 'startYear' }, null],
  [{ retirementYear: 2020 }, null],
  [{ retirementYear: null, retirementRule: null }, null],
])('%j leaves the coast-FIRE target until %s', (facts, year) => {
  expect(coastFireHorizonYear({ ...single, ...facts })).toBe(year);
});
