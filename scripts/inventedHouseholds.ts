/*
 * Builds a fixed set of retirement plans as JSON text, each with a short description of what sets
 * it apart. One part is a grid of every state with every row of `IN_EACH_STATE`; the other wraps
 * the example plans. A grid cell's position becomes the seed of its own random generator, and all
 * varied figures of that household come from this one sequence. The order of the draws is
 * therefore part of the data: adding, removing or moving a draw changes the figures drawn after
 * it.
 */
import { createRng } from '#engine/foundation/rng.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { ALL_STATES } from '#engine/tax/stateTax/records/allStates.ts';
import { EXAMPLE_PLANS } from '#planner-ui/examples/examplePlans.ts';

export interface InventedHousehold {
  /**
   * Comma-separated traits for a reader, such as state, ages, savings and claiming ages; for an
   * example plan, its id.
   */
  readonly features: string;
  /** The plan as JSON text. */
  readonly storedPlan: string;
}

/** The schema version of the stored plans, which the engines of older commits can read, too. */
const SCHEMA_VERSION = 7;

/**
 * Each state has a household for each row, because many states tax a pension depending on who pays
 * it, and have separate figures for couples.
 */
const IN_EACH_STATE = [
  { people: 'single', pension: 'stateLocalPublic' },
  { people: 'couple', pension: null },
  { people: 'widowed', pension: 'private' },
  { people: 'couple', pension: 'stateLocalPublic' },
  { people: 'single', pension: null },
  { people: 'couple', pension: 'militaryRetirement' },
  { people: 'widowed', pension: 'federalCivilService' },
  { people: 'couple', pension: 'private' },
] as const;

/**
 * The same households on each call: older ones who differ in what many rules depend on, and the
 * examples, which have the rarer accounts, incomes and expenses.
 */
export function inventedHouseholds(): readonly InventedHousehold[] {
  // `flatMap` lets an example that throws contribute an empty list, so the remaining examples
  // still come through.
  const examples = EXAMPLE_PLANS.flatMap(({ id, build }) => {
    try {
      // The version stands after the spread, so it replaces whatever version the built plan
      // carries. The other fields stay as built.
      const storedPlan = JSON.stringify({ ...build(), schemaVersion: SCHEMA_VERSION });
      return [{ features: `example ${id}`, storedPlan }];
    } catch (error) {
      console.log(`Left out, because this tree cannot build it: ${error}`);
      return [];
    }
  });
  // Seeds are unique: the fourth row of the third state gets 2 * 8 + 3 = 19. Inserting a state or
  // a row shifts the later seeds and so changes those households.
  const older = ALL_STATES.flatMap(({ code }, place) =>
    IN_EACH_STATE.map((kind, row) =>
      olderHousehold({ state: code, ...kind }, place * IN_EACH_STATE.length + row),
    ),
  );
  return [...older, ...examples];
}

/**
 * Derived from the table, so a new kind of people or pension in a row is accepted here without a
 * second edit.
 */
type Kind = (typeof IN_EACH_STATE)[number] & { readonly state: string };

function olderHousehold({ state, people, pension }: Kind, seed: number): InventedHousehold {
  const { next, nextInt } = createRng(seed);
  // Both ends are included: `between(62, 70)` can give 62 as well as 70.
  const between = (least: number, most: number) => least + nextInt(most - least + 1);
  const chance = (pct: number) => next() * 100 < pct;

  const age = between(52, 84);
  // A partner is up to 6 years younger or 4 years older, so a partner's age can run from 46 to 88.
  // The first person owns the Roth account and any pension.
  const ages = people === 'couple' ? [age, age + between(-6, 4)] : [age];
  const persons = ages.map((ageNow, index) => ({
    id: `person${index}`,
    age: ageNow,
    retirementAge: between(60, 67),
    claimAge: between(62, 70),
    piaMonthly: between(8, 38) * 100,
  }));
  // Used only for the description. The plan lists wages for each person either way, next to that
  // person's retirement age.
  const isWorking = persons.some(({ retirementAge, age: ageNow }) => ageNow < retirementAge);
  // From 30,000 to 5 million. About half of the households have less than 400,000.
  const savings = Math.round(30 * 10 ** (next() * 2.22)) * 1_000;
  const pretax = Math.round((savings * between(20, 80)) / 100);
  // Drawn even for households without a pension, so the pension column does not shift the later
  // draws.
  const pensionMonthly = between(10, 80) * 100;
  const hasAfterTaxIra = chance(15);
  const hasHome = chance(70);
  // `&&` skips the draw when there is no home, so the later draws then start one place earlier in
  // the sequence.
  const sellsHome = hasHome && chance(30);
  const gives = chance(25);
  // The second draw picks the bracket and happens only if the first succeeds. `undefined` means no
  // Roth conversion.
  const bracketPct = chance(35) ? [12, 22, 24][nextInt(3)] : undefined;

  // Traits that do not apply leave `null`, `false` or `undefined` here, which are filtered out
  // before joining.
  const features = [
    `${state} ${people} ${ages.join('+')}`,
    `${savings / 1_000}k saved, ${Math.round(pretax / 1_000)}k of it pre-tax`,
    pension && `${pension} pension ${pensionMonthly} a month`,
    `claims at ${persons.map(({ claimAge }) => claimAge).join('+')}`,
    isWorking && 'works',
    hasAfterTaxIra && 'after-tax IRA',
    sellsHome ? 'sells home' : hasHome && 'home',
    bracketPct && `converts to ${bracketPct} %`,
    gives && 'QCDs',
  ];
  // `members` comes last, so an account can override these defaults as well as add its own fields.
  const account = (id: string, ownerPersonId: string | null, members: object) => ({
    id,
    name: id,
    ownerPersonId,
    annualReturnPct: null,
    annualContribution: 0,
    ...members,
  });
  // Taken from the fixed year instead of the clock, so repeated calls give identical JSON.
  const createdAtIso = `${EXAMPLE_FIXED_YEAR}-01-01T00:00:00.000Z`;
  // With 500,000 saved, half of it pre-tax, a couple gets 50,000 in cash, 150,000 in the brokerage
  // account at a cost basis of 100,000, 50,000 in the Roth and 125,000 in each IRA. A pension of
  // 3,000 a month makes their base expenses 40,000 + 18,000 + 20,000 = 78,000. The planning age is
  // at least three years above the current age, so even the oldest have some years to project.
  const plan = {
    schemaVersion: SCHEMA_VERSION,
    id: 'plan',
    name: 'Invented',
    createdAtIso,
    updatedAtIso: createdAtIso,
    household: {
      filingStatus: people === 'couple' ? 'marriedFilingJointly' : 'single',
      state,
      people: persons.map(({ id, age: ageNow, retirementAge }) => ({
        id,
        name: id,
        dob: `${EXAMPLE_FIXED_YEAR - ageNow}-06-15`,
        sex: 'average',
        retirementAge,
        longevity: { planningAge: Math.max(ageNow + 3, between(78, 98)), source: 'manual' },
      })),
    },
    accounts: [
      account('cash', null, { type: 'cash', balance: (savings - pretax) * 0.2 }),
      account('brokerage', null, {
        type: 'taxable',
        balance: (savings - pretax) * 0.6,
        costBasis: (savings - pretax) * 0.4,
        interestYieldPct: 0.5,
        dividendYieldPct: 1.5,
      }),
      account('roth', 'person0', {
        type: 'roth',
        kind: 'ira',
        balance: (savings - pretax) * 0.2,
      }),
      ...persons.map(({ id }) =>
        account(`${id}-ira`, id, {
          type: 'traditional',
          kind: 'ira',
          balance: pretax / persons.length,
          nondeductibleBasis: hasAfterTaxIra ? pretax / 10 : 0,
        }),
      ),
      pension &&
        account('pension', 'person0', {
          type: 'pension',
          source: pension,
          startAge: 62,
          monthlyAmount: pensionMonthly,
          colaPct: 1,
          survivorPct: 50,
        }),
      hasHome &&
        account('home', null, {
          type: 'property',
          value: 600_000,
          costBasis: 200_000,
          primaryResidence: true,
          plannedSaleYear: sellsHome ? EXAMPLE_FIXED_YEAR + 5 : null,
          expectedNetProceeds: null,
          propertyTaxAnnual: 6_000,
        }),
    ].filter(Boolean),
    incomes: persons.flatMap(({ id, claimAge, piaMonthly }) => [
      { type: 'wages', id: `${id}-wages`, personId: id, annualGross: 80_000, endAge: null },
      {
        type: 'socialSecurity',
        id: `${id}-benefit`,
        personId: id,
        piaMonthly,
        earnings: null,
        claimAge: { years: claimAge, months: 0 },
        formerSpouses: people === 'widowed' ? [LATE_SPOUSE] : [],
      },
    ]),
    expenses: {
      baseAnnual: 20_000 * persons.length + (pension ? pensionMonthly * 6 : 0) + savings * 0.04,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 800,
        applyAcaCredit: false,
        medicareExtrasMonthlyPerPerson: 150,
      },
    },
    strategies: {
      withdrawalOrder: { mode: chance(30) ? 'proportional' : 'sequential' },
      rothConversion:
        bracketPct === undefined
          ? { mode: 'none' }
          : {
              mode: 'fillToTarget',
              target: 'topOfBracket',
              targetValue: bracketPct,
              startYear: EXAMPLE_FIXED_YEAR,
              endYear: EXAMPLE_FIXED_YEAR + 7,
            },
      qcdAnnual: gives ? 5_000 : 0,
    },
    assumptions: {
      inflationPct: 2.5,
      healthcareExtraInflationPct: 2,
      defaultReturnPct: 5,
      ssCola: { mode: 'matchInflation' },
      ssHaircut: null,
      stateEffectiveTaxPct: 0,
      recentAnnualMagi: 90_000,
    },
    scenarios: [],
  };
  return { features: features.filter(Boolean).join(', '), storedPlan: JSON.stringify(plan) };
}

/**
 * Shared by all widowed households, which file as single and have one person. It is initialised
 * after the functions above, so they must not be called while this module is still loading.
 */
const LATE_SPOUSE = {
  id: 'late-spouse',
  relationship: 'deceased',
  dob: `${EXAMPLE_FIXED_YEAR - 80}-06-15`,
  piaMonthly: 2_500,
  marriageYears: 30,
  remarriedAtAge: null,
};
