/*
 * Sets up three cases for timing `parsePlan`: a small plan, a large one and a large one that is
 * refused. The plans are built once when the module loads, so the timed functions do nothing but
 * parse.
 */
import { parsePlan } from './parsePlan.ts';
import { changedPlan } from './testing/changedPlan.ts';
import { samplePlan } from './testing/samplePlan.ts';

const provenance = { source: 'Return', asOf: '2026-04-15' };
/**
 * Counts from 0, so 40 rows from 1985 end in 2024, and the first copy of each account has an id
 * ending in 0, as in the `hsa 0` that the evidence refers to.
 */
const numbered = <Item>(count: number, item: (number: number) => Item) =>
  Array.from({ length: count }, (_, number) => item(number));

/**
 * A plan with three times the sample's accounts, and with decades of earnings, goals and state tax
 * facts.
 */
const largePlan = changedPlan({
  accounts: numbered(3, (copy) =>
    samplePlan().accounts.map((account) => ({ ...account, id: `${account.id} ${copy}` })),
  ).flat(),
  incomes: ['ann', 'ben'].map((personId) => ({
    id: `${personId} benefit`,
    type: 'socialSecurity',
    personId,
    piaMonthly: null,
    earnings: numbered(40, (number) => ({ year: 1985 + number, amount: 50_000 })),
    claimAge: { years: 67, months: 0 },
  })),
  expenses: {
    oneTimeGoals: numbered(40, (number) => ({
      id: `goal ${number}`,
      label: 'Trip',
      year: 2027 + number,
      amount: 5_000,
    })),
  },
  stateTaxFacts: {
    householdYearFacts: numbered(40, (number) => ({
      year: 1985 + number,
      exemptionTaxpayerCount: 2,
    })),
    hsaYearEvidence: numbered(20, (number) => ({
      taxYear: 2005 + number,
      accountId: 'hsa 0',
      ownerPersonId: 'ben',
      state: 'NJ',
      interest: 50,
      provenance,
    })),
  },
});
const wrongPlan = { ...(largePlan as object), name: '' };

export const benches = {
  'a couple’s first plan parsed': parseOf(samplePlan()),
  'a large plan parsed': parseOf(largePlan),
  'a large plan refused': () => parsePlan(wrongPlan),
};

/**
 * Parses once up front, so that a plan that has stopped being sound throws at load instead of
 * timing a refusal.
 */
function parseOf(plan: unknown): () => unknown {
  const parse = parsePlan(plan);
  if (!parse.ok) throw new Error(parse.issues.join('; '));
  return () => parsePlan(plan);
}
