/*
 * Runs saved plans of schema version 5 through the migration of their marketplace contracts and
 * checks both the migrated document and the repairs that the user is told. `written` and `edited`
 * build the contracts, and `examplePlan` puts them into a plan that names an example as its
 * source. Some tests call `exampleMigration` alone; others use `openedPlan`, whose repairs also
 * include those of other steps, and then apply a scenario to the result with `mutateOperations`.
 * The premium, growth and covered months below have to fit the sample plan, or contracts meant as
 * the example's own would no longer be recognised.
 */
import { expect, test } from 'vitest';
import type { JsonRecord } from '../foundation/jsonValues.ts';
import type { Plan } from '../model/planSchema.ts';
import { mutateOperations } from '../scenarios/applyOperations.ts';
import { exampleMigration } from './migrateExampleContracts.ts';
import { openedPlan, storedPlan, storedScenario } from './testing/storedPlan.ts';

/**
 * Serves both as the plan's premium field and as the monthly premium of a contract for 2026, so
 * the two agree unless a case overrides the field.
 */
const PREMIUM = 800;
/**
 * The yearly growth of premiums in the sample plan: general inflation of 2.5 %, and 3 % more for
 * healthcare.
 */
const GROWTH = 1.055;

/** The months before Medicare in each year. */
const COVERED_MONTHS: Readonly<Record<string, Readonly<Record<number, number>>>> = {
  ann: { 2025: 12, 2026: 12, 2027: 12, 2028: 12, 2029: 4 },
  ben: { 2025: 12, 2026: 12, 2027: 11 },
};

/** A contract as an example stored it up to schema version 5. */
function written(year: number, growth = GROWTH): JsonRecord {
  // Growth counts from 2026 and is rounded to cents: 2028 gives 800 × 1.055² = 890.42, and 865.28
  // with a growth of 1.04. For 2025 the exponent is -1, which gives 758.29.
  const premium = Math.round(PREMIUM * growth ** (year - 2026) * 100) / 100;
  const facts = { requiredToFile: 'required', magi: 0 };
  const notApplicable = { state: 'notApplicable', amount: null };
  return {
    year,
    fplRegion: 'contiguous',
    taxFamilyMembers: [
      { personId: 'ann', relationship: 'primary', ...facts },
      { personId: 'ben', relationship: 'spouse', ...facts },
    ],
    coveredMembers: Object.entries(COVERED_MONTHS).flatMap(([personId, monthsIn]) => {
      // A person without an entry for the year is left out of the contract, so 2028 and 2029 cover
      // only ann. In 2027 ben has eleven months at the premium and a zero for December.
      const months = monthsIn[year];
      if (months === undefined) return [];
      const monthly = Array.from({ length: 12 }, (_, month) => (month < months ? premium : 0));
      return [
        {
          personId,
          enrollmentPremiumByMonth: monthly,
          slcspBenchmarkPremiumByMonth: monthly,
        },
      ];
    }),
    taxExemptInterest: notApplicable,
    foreignExclusionAddback: notApplicable,
    assertions: {
      coverageEligibility: 'supported',
      form8814: 'notApplicable',
      specialAllocation: 'notApplicable',
      marriedFilingSeparatelyException: 'notApplicable',
      selfEmployedHealthInsuranceDeduction: 'notApplicable',
      otherMaterialFacts: 'none',
    },
  };
}

/** The contract after a user entered a benchmark premium of their own. */
function edited(contract: JsonRecord): JsonRecord {
  // Only the first member is kept, so an edited contract for 2027 also loses ben. The enrollment
  // premium stays as it was written; just the benchmark differs from what the example would have
  // stored.
  const [member] = contract['coveredMembers'] as JsonRecord[];
  const benchmark = Array(12).fill(900);
  return { ...contract, coveredMembers: [{ ...member, slcspBenchmarkPremiumByMonth: benchmark }] };
}

interface ExampleChanges {
  readonly healthcare?: JsonRecord;
  readonly household?: JsonRecord;
  readonly assumptions?: JsonRecord;
  readonly scenarios?: readonly unknown[];
}

/** The sample plan, saved from an example with these contracts. */
function examplePlan(
  acaYears: readonly JsonRecord[],
  { healthcare = {}, household = {}, assumptions = {}, scenarios = [] }: ExampleChanges = {},
): JsonRecord {
  // Spread before the changes of a case, so that a case can turn the credit off or set the premium
  // to 0.
  const credit = { pre65MonthlyPremiumPerPerson: PREMIUM, applyAcaCredit: true, acaYears };
  return storedPlan({
    schemaVersion: 5,
    exampleSourceId: 'couple',
    household,
    expenses: { healthcare: { ...credit, ...healthcare } },
    assumptions,
    scenarios,
  });
}

/**
 * The count takes both ends and assumes that no year between them is missing: 2026 to 2029 makes
 * four contracts.
 */
const years = (firstYear: number, lastYear: number) => ({
  contractCount: lastYear - firstYear + 1,
  firstYear,
  lastYear,
});

interface Case {
  readonly what: string;
  readonly contracts: readonly JsonRecord[];
  readonly changes?: ExampleChanges;
  /**
   * The years of contracts that follow the plan's premium after the migration. `stated` has those
   * of contracts that stay unchanged.
   */
  readonly following: readonly number[];
  /**
   * A year can be in both lists, as 2028 is in the case without the credit, where an edited and a
   * written contract share it.
   */
  readonly stated: readonly number[];
  /**
   * Listed without `exampleSourceId`, which the test adds to each. Their order is part of what is
   * checked.
   */
  readonly repairs: readonly JsonRecord[];
}

// The growth of the stored premiums decides many of these cases. Contracts of 832.00 for 2027 and
// 865.28 for 2028 both fit 4 % a year from 800, so they support each other and follow the premium.
// With 865.28 as the only contract of that growth, it is removed, while the one for 2026 follows.
test.each<Case>([
  {
    what: 'written by the example, they follow the premium from now on',
    contracts: [written(2028), written(2026), written(2027), written(2029)],
    following: [2028, 2026, 2027, 2029],
    stated: [],
    repairs: [{ kind: 'exampleContractsFollowPremiumField', ...years(2026, 2029) }],
  },
  {
    what: 'written from another growth that two of them share, they do too',
    contracts: [written(2027, 1.04), written(2028, 1.04)],
    following: [2027, 2028],
    stated: [],
    repairs: [
      {
        kind: 'exampleContractsFollowPremiumField',
        ...years(2027, 2028),
        previouslyLeftOut: years(2027, 2028),
      },
    ],
  },
  {
    what: 'a single one of another growth is removed',
    contracts: [written(2026), written(2028, 1.04)],
    following: [2026],
    stated: [],
    repairs: [
      { kind: 'exampleContractsFollowPremiumField', ...years(2026, 2026) },
      { kind: 'exampleContractsLeftOut', ...years(2028, 2028) },
    ],
  },
  {
    what: 'with a benchmark of their own they stay, and are priced if they were not',
    contracts: [edited(written(2028)), edited(written(2029, 1.04))],
    following: [],
    stated: [2028, 2029],
    repairs: [
      { kind: 'exampleEnteredContractsNowPriced', ...years(2029, 2029) },
      { kind: 'exampleEditedContractsKept', ...years(2028, 2028) },
    ],
  },
  {
    what: 'without the credit only what changes is told',
    contracts: [edited(written(2028)), written(2027, 1.04), written(2028, 1.04)],
    changes: { healthcare: { applyAcaCredit: false } },
    following: [2027, 2028],
    stated: [2028],
    repairs: [{ kind: 'exampleContractsFollowPremiumField', ...years(2027, 2028) }],
  },
  {
    what: 'without a premium all that the example wrote are removed',
    contracts: [written(2026), written(2027)],
    changes: { healthcare: { pre65MonthlyPremiumPerPerson: 0 } },
    following: [],
    stated: [],
    repairs: [{ kind: 'exampleContractsLeftOut', ...years(2026, 2027) }],
  },
  {
    what: 'the old engine left out those of the state that the household moved from',
    contracts: [written(2026), written(2027)],
    changes: {
      household: {
        stateMoves: [
          { fromYear: 2027, state: 'AK' },
          { fromYear: 2027, state: 'OH' },
        ],
      },
    },
    following: [2026, 2027],
    stated: [],
    repairs: [
      {
        kind: 'exampleContractsFollowPremiumField',
        ...years(2026, 2027),
        previouslyLeftOut: years(2027, 2027),
      },
    ],
  },
  {
    what: 'only those of the first year can be told where inflation is unknown',
    contracts: [written(2026), written(2027), edited(written(2028))],
    changes: { assumptions: { inflationPct: null } },
    following: [2026],
    stated: [2027, 2028],
    repairs: [{ kind: 'exampleContractsFollowPremiumField', ...years(2026, 2026) }],
  },
  {
    what: 'those of an earlier year or a stated basis stay',
    contracts: [written(2025), { ...written(2026), premiumBasis: 'stated' }],
    following: [],
    stated: [2025, 2026],
    repairs: [],
  },
])('contracts of an example: $what', ({ contracts, changes, following, stated, repairs }) => {
  const { doc, repairs: found } = exampleMigration(examplePlan(contracts, changes));
  expect(found).toEqual(repairs.map((repair) => ({ exampleSourceId: 'couple', ...repair })));
  // The default lets a missing list pass for an empty one, so the cases that expect no contracts
  // accept either.
  const { acaYears = [] } = (doc as Plan).expenses.healthcare;
  // Any basis other than `premiumField`, including none, counts as stated. Contracts keep their
  // stored order here, while a repair gives the earliest and latest year: the first case expects
  // 2028 first in the list but 2026 as `firstYear`.
  const yearsOf = (isFollowing: boolean) =>
    acaYears
      .filter(({ premiumBasis }) => (premiumBasis === 'premiumField') === isFollowing)
      .map(({ year }) => year);
  expect([yearsOf(true), yearsOf(false)]).toEqual([following, stated]);
});
/**
 * Makes one note for all the years passed, so two separate notes need two calls.
 */
const removed = (...removedYears: number[]) => ({
  edit: 'exampleNoLongerMatched',
  years: removedYears,
});
const premiumEdit = { edit: 'premiumChanged', years: [2030] };
const CONTRACTS = '/expenses/healthcare/acaYears';
/**
 * `before` records what the scenario found at the path when it was stored: whether a value was
 * present, and which.
 */
const set = (path: string, before: unknown, value: unknown) => ({ op: 'set', path, before, value });

test.each([
  {
    what: 'contracts of its own are migrated, and so are those that they replace',
    base: [written(2026)],
    operations: (before: unknown) => [set(CONTRACTS, before, [written(2026), written(2027)])],
    acaYears: [{ year: 2026 }, { year: 2027 }],
    acaYearsRemoved: undefined,
  },
  {
    what: 'contracts that it takes away may be gone already',
    base: [written(2028, 1.04)],
    operations: (before: unknown) => [{ op: 'remove', path: CONTRACTS, before }],
    acaYears: undefined,
    acaYearsRemoved: [removed(2028)],
  },
  {
    what: 'its removed contracts are noted after those of the plan',
    base: [written(2028, 1.04)],
    operations: (before: unknown) => [set(CONTRACTS, before, [written(2029, 1.04)])],
    acaYears: [],
    acaYearsRemoved: [removed(2028), removed(2029)],
  },
  {
    what: 'notes of its own go on',
    base: [written(2028, 1.04)],
    // The scenario brings its own list of notes, so the plan's note for 2028 is not in the result,
    // and the new one for 2029 goes after `premiumEdit`. Its `before` says that the plan had no
    // notes, which the migration itself makes untrue.
    operations: (before: unknown) => [
      set(CONTRACTS, before, [written(2029, 1.04)]),
      set(`${CONTRACTS}Removed`, { present: false }, [premiumEdit]),
    ],
    acaYears: [],
    acaYearsRemoved: [premiumEdit, removed(2029)],
  },
])('a scenario still applies: $what', ({ base, operations, acaYears, acaYearsRemoved }) => {
  // The operations record the contracts as they were before the migration. As the plan's own list
  // changes, these snapshots must be migrated with it, or `baseSnapshotMatches` would be false
  // below.
  const document = examplePlan(base, {
    scenarios: [storedScenario(5, operations({ present: true, value: base }))],
  });
  const { plan } = openedPlan(document);
  const variant = mutateOperations(plan, plan.scenarios[0]?.patch);
  if (!variant.ok) throw new Error(JSON.stringify(variant));
  expect(variant.baseSnapshotMatches).toBe(true);
  // `toMatchObject` fails on a missing key even if undefined is expected, so both keys are put in
  // first and overwritten by those the plan has.
  const absent = { acaYears: undefined, acaYearsRemoved: undefined };
  expect({ ...absent, ...variant.plan.expenses.healthcare }).toMatchObject({
    acaYears,
    acaYearsRemoved,
  });
});

test.each(['/expenses/healthcare', '/expenses'])(
  'a scenario that moves, with contracts in %s, is judged where it lives',
  (path) => {
    const sectionWith = (...acaYears: JsonRecord[]) => {
      const { expenses } = examplePlan(acaYears) as unknown as Plan;
      return path === '/expenses' ? expenses : expenses.healthcare;
    };
    // The contracts are replaced as part of a larger section, so the migration has to find them
    // inside the operation's value. The edited contract for 2027 has the plan's own growth, and
    // one like it is told as kept in the cases above. Here the same scenario also moves to AK, and
    // it is told as now priced.
    const operations = [
      set(
        path,
        { present: true, value: sectionWith(written(2026)) },
        sectionWith(edited(written(2027)), written(2028, 1.04)),
      ),
      set('/household/state', { present: true, value: 'KY' }, 'AK'),
    ];
    const { plan, repairs } = openedPlan(
      examplePlan([written(2026)], { scenarios: [storedScenario(5, operations)] }),
    );
    const scenario = { id: 'scenario', name: 'Scenario' };
    // The plan's repairs come before those of the scenario, and only the latter carry its id and
    // name.
    expect(repairs).toMatchObject([
      { kind: 'exampleContractsFollowPremiumField', ...years(2026, 2026) },
      { kind: 'exampleContractsLeftOut', ...years(2028, 2028), scenario },
      { kind: 'exampleEnteredContractsNowPriced', ...years(2027, 2027), scenario },
    ]);
    expect(mutateOperations(plan, plan.scenarios[0]?.patch)).toMatchObject({
      ok: true,
      plan: {
        expenses: { healthcare: { acaYears: [{ year: 2027 }], acaYearsRemoved: [removed(2028)] } },
      },
    });
  },
);

test('an override of the older kind keeps an emptied list, and its repairs name it', () => {
  const patch = { expenses: { healthcare: { acaYears: [written(2028, 1.04)] } } };
  const document = examplePlan([written(2026)], {
    scenarios: [{ id: 'scenario', name: 'Scenario', patch }],
  });
  const { doc, repairs } = exampleMigration(document);
  // The key has to stay with an empty list. Without it the patch would no longer say anything
  // about the contracts.
  expect(doc).toHaveProperty('scenarios.0.patch.expenses.healthcare', {
    acaYears: [],
    acaYearsRemoved: [removed(2028)],
  });
  const exampleSourceId = 'couple';
  expect(repairs).toEqual([
    { kind: 'exampleContractsFollowPremiumField', exampleSourceId, ...years(2026, 2026) },
    {
      kind: 'exampleContractsLeftOut',
      exampleSourceId,
      ...years(2028, 2028),
      scenario: { id: 'scenario', name: 'Scenario' },
    },
  ]);
});

test('contracts are told first, then accounts, then scenarios that were rewritten', () => {
  const patch = { expenses: { healthcare: { acaYears: undefined } } };
  // An account without an owner, put into the example plan so that the account step has a repair
  // to tell between the other two.
  const { accounts } = storedPlan({ accounts: { ira: { ownerPersonId: null } } });
  const document = {
    ...examplePlan([written(2026)], { scenarios: [{ id: 'scenario', name: 'Scenario', patch }] }),
    accounts,
  };
  expect(openedPlan(document).repairs.map(({ kind }) => kind)).toEqual([
    'exampleContractsFollowPremiumField',
    'accountOwnerBackFilled',
    'legacyScenarioConverted',
  ]);
});

test('a plan that came from no example is handed back itself', () => {
  const document = storedPlan({ expenses: { healthcare: { acaYears: [written(2026)] } } });
  const { doc, repairs } = exampleMigration(document);
  // Identity is checked, not just equal content: without a source example the document must not
  // even be copied.
  expect(doc).toBe(document);
  expect(repairs).toEqual([]);
});

test('no scenario writes to what all records inherit', () => {
  // Both paths lead to `Object.prototype`, the second through the constructor of an ordinary
  // record. The other patch is parsed from text because `JSON.parse` makes `__proto__` a member of
  // its own, while an object literal would set the prototype instead.
  const paths = ['/__proto__/polluted', '/household/constructor/prototype/polluted'];
  const patches = [
    { operations: paths.map((path) => set(path, { present: false }, 'yes')) },
    JSON.parse(
      '{ "__proto__": { "polluted": 1 }, "household": { "__proto__": { "polluted": 1 } } }',
    ),
  ];
  const document = examplePlan([written(2026)], {
    scenarios: patches.map((patch) => ({ id: 'scenario', name: 'Scenario', patch })),
  });
  exampleMigration(document);
  // A new empty object has no members of its own, so it would show the property only if a write
  // had reached the shared prototype.
  expect({}).not.toHaveProperty('polluted');
});
