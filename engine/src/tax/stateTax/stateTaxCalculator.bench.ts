import { deriveFederalEnrichment } from '../federalEnrichment.ts';
import { createStateTaxCalculator } from './stateTaxCalculator.ts';
import type { StateTaxInput } from './stateTaxTypes.ts';
import { coupleIn2026, distribution, singleIn2026 } from './testing/stateTaxYear.ts';

const states = ['NY', 'CA', 'NC', 'IL', 'NJ', 'VA', 'PA', 'KY', 'MI', 'CO', 'WI', 'MN', 'FL'];

const retired: StateTaxInput = {
  ...coupleIn2026,
  ordinaryIncome: 95_000,
  capitalGains: 12_000,
  realizedCapitalGainsBeforeCarryforward: 12_000,
  qualifiedDividends: 6_500,
  usGovernmentInterest: 1_200,
  ssBenefits: 58_000,
  peopleAged65Plus: 2,
  agesAlive: [71, 68],
  stateRetirementDistributions: [
    distribution({ federallyIncludedAmount: 42_000, recipientAgeYears: 71 }),
    distribution({
      ownerPersonId: 'ben',
      sourceKind: 'stateLocalPublic',
      federallyIncludedAmount: 31_000,
      recipientAgeYears: 68,
    }),
  ],
  stateQcdEventFacts: [],
  stateHouseholdFacts: {
    claimantDatesOfBirth: ['1955-03-02', '1958-07-19'],
    age65EligibleCount: 2,
  },
};
const working: StateTaxInput = {
  ...singleIn2026,
  ordinaryIncome: 130_000,
  agesAlive: [52],
  stateRetirementDistributions: [],
  stateQcdEventFacts: [],
};

function yearsIn(residence: (state: string) => Partial<StateTaxInput>): readonly StateTaxInput[] {
  return states.flatMap((state) =>
    [retired, working].map(
      (household) => deriveFederalEnrichment({ ...household, ...residence(state) }).enriched,
    ),
  );
}

const wholeYears = yearsIn((state) => ({ state, stateResidency: [{ state, months: 12 }] }));
const yearsWithMove = yearsIn((state) => ({
  state: 'TX',
  stateResidency: [
    { state, months: 5 },
    { state: 'TX', months: 7 },
  ],
}));

const calculator = createStateTaxCalculator({ localPct: 1 });

let turn = 0;
function next(years: readonly StateTaxInput[]): StateTaxInput {
  turn = (turn + 1) % years.length;
  return years[turn] ?? working;
}

export const benches = {
  'state tax over a spread of states and households': () => calculator.compute(next(wholeYears)),
  'state tax of a year with a move': () => calculator.compute(next(yearsWithMove)),
};
