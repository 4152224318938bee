/*
 * Times one call of `socialSecurityYear` for a retired couple, a widow and a couple with wages.
 * The inputs are built once, when the module loads, so the timed functions do nothing but the
 * yearly calculation.
 */
import type { SocialSecurityIncome } from '../model/incomes.ts';
import { packForYear } from '../params/packForYear.ts';
import { type SocialSecurityYearInput, socialSecurityYear } from './socialSecurityYear.ts';

const people = [
  { id: 'a', name: 'A', dob: '1960-04-10' },
  { id: 'b', name: 'B', dob: '1961-05-20' },
];
/**
 * The streams have neither a PIA nor earnings, because the calculation gets the amounts through
 * `resolvedPiaByStreamId`, under the same ids.
 */
const incomes = people.map(
  ({ id }): SocialSecurityIncome => ({
    type: 'socialSecurity',
    id: `${id}-ss`,
    personId: id,
    piaMonthly: null,
    earnings: null,
    claimAge: { years: id === 'a' ? 67 : 62, months: 0 },
  }),
);

const couple = (year: number, wages: number): SocialSecurityYearInput => ({
  year,
  people,
  incomes,
  stateOf: () => ({ alive: true }),
  resolvedPiaByStreamId: new Map([
    ['a-ss', 3_000],
    ['b-ss', 800],
  ]),
  wagesByPerson: new Map([['b', wages]]),
  withheldMonthsByPerson: new Map(),
  withheldSurvivorMonthsBySource: new Map(),
  withheldSpouseMonthsBySource: new Map(),
  ssColaFactor: 1.05,
  ssHaircutFactor: 1,
  pack: packForYear(year).pack,
  limitGrowth: 1.02,
});
const retired = couple(2035, 0);
/**
 * In 2027 `b` turns 66, has claimed at 62 and is still below full retirement age, so the wages
 * count in the earnings test.
 */
const working = couple(2027, 40_000);
const widowed: SocialSecurityYearInput = {
  ...retired,
  // Only `b` is alive; `a` claimed at 67 and lived to 70.
  stateOf: (id) => ({
    alive: id === 'b',
    lifeAge: 70,
  }),
};

export const benches = {
  "a retired couple's Social Security year": () => socialSecurityYear(retired),
  "a widow's Social Security year": () => socialSecurityYear(widowed),
  'a Social Security year with an earnings test': () => socialSecurityYear(working),
};
