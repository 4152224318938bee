/*
 * Checks how the evidence of single years becomes one schedule for each inherited account, and
 * which sentences are told about it. Two tests run a full projection of an example plan through
 * `projectedSchedules`. Where single facts matter, `scheduleOf` is used instead: it lays the given
 * facts of each year over `NOTHING_TOLD`, so a case states just what it depends on.
 */
import { expect, test } from 'vitest';
import type { InheritedAccountEvidence } from '#engine/ira/inherited/inheritedAccountYear.ts';
import type { InheritedBeneficiary } from '#engine/model/inheritedAccount.ts';
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { exampleOf } from '#planner-ui/examples/testing/exampleOf.ts';
import {
  buildInheritedSchedules,
  type InheritedSchedule,
  inheritedDeadlineExplanation,
} from './inheritedSchedules.ts';
import { inheritedEvidenceNote } from './inheritedTexts.ts';

/**
 * Belongs to no EDB category, so the labels for a surviving spouse do not apply. `SPOUSE` and
 * `ownFrom` build on this object and override single fields.
 */
const CHILD = {
  beneficiaryClass: 'designated-individual',
  edbCategory: 'none',
  beneficiaryBirthYear: 1962,
  soleBeneficiary: true,
  ownerBirthYear: 1940,
  provenance: { source: 'the family', asOf: '2026-01-01' },
} as const satisfies InheritedBeneficiary;

function projectedSchedules(plan: Plan): readonly InheritedSchedule[] {
  // A fixed start year keeps the expected years and amounts from depending on the day of the run.
  const { result } = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR });
  return buildInheritedSchedules(plan, result.years).accounts;
}

test('tells the schedules of the two IRAs that a spouse inherited', () => {
  const [known, estimated, ...others] = projectedSchedules(exampleOf('inherited-ira-beneficiary'));
  expect(others).toEqual([]);
  // `toMatchObject` ignores properties that are not listed but compares arrays in full, so `facts`
  // also proves that unrecorded details, such as the owner's birth month, get no line. The
  // schedule is settled and still needs confirmation, because an unsettled classification is just
  // one of several grounds for that.
  expect(known).toMatchObject({
    regime: 'spouse-remain-beneficiary',
    classification: 'settled',
    isLegacyApproximation: false,
    needsProfessionalConfirmation: true,
    facts: [
      'Owner death year: 2024',
      'Owner had started RMDs: yes',
      'Beneficiary class: designated-individual',
      'EDB category: surviving-spouse',
      'Beneficiary birth year: 1947',
      'Sole beneficiary: yes',
      'Election: remain-beneficiary',
      'Owner birth year: 1945',
      'Year-of-death RMD satisfied: yes',
      'Facts provided by example household, as of 2026-07-01',
    ],
  });
  // $300,000 over the 11.9 years that the Single Life Table gives at 79.
  expect(known?.years[0]).toEqual({
    year: 2026,
    requirementKind: 'annual-rmd',
    kindLabel: 'Annual distribution',
    requiredAmount: 25_210,
    executedRequiredAmount: 25_210,
    voluntaryAmount: 0,
  });
  // An estimate is not counted as a refusal, although the beneficiary's details are absent.
  expect(estimated).toMatchObject({
    regimeLabel: 'Planning estimate',
    isLegacyApproximation: true,
    isRefusal: false,
    facts: [
      'Owner death year: 2024',
      'Owner had started RMDs: yes',
      'Beneficiary details: not provided (planning estimate)',
    ],
  });
  // Both sentences are chosen only if `finalDeadlineYear` is null, so this also checks that
  // neither schedule names a year.
  expect(
    [known, estimated].map((schedule) => schedule && inheritedDeadlineExplanation(schedule)),
  ).toEqual([
    "No fixed deadline year: amounts continue over the beneficiary's life expectancy.",
    "The simpler planning estimate empties the account by the 10th year after the owner's death.",
  ]);
});

test('promises no life expectancy to a child who has ten years, and dies in the plan', () => {
  const plan = exampleOf('example-couple');
  const [alex] = plan.household.people;
  if (!alex) throw new Error('The example has no people');
  // Lets the beneficiary die during the projection. One year after the death is enough to set the
  // deadline of the whole schedule to null.
  alex.longevity = { planningAge: 80, source: 'manual' };
  // Replaces the 'me' of `accountOf`, so that the account belongs to a person of this plan.
  plan.accounts.push({ ...accountOf('traditional', CHILD), ownerPersonId: alex.id });
  const [schedule] = projectedSchedules(plan);
  expect(schedule).toMatchObject({
    regime: 'ten-year-with-annual-rmds',
    finalDeadlineYear: null,
    isSuccessorScope: true,
    isRefusal: false,
  });
  // The owner died in 2024, so the tenth year after the death is 2024 + 10 = 2034. The rows still
  // show it, though the schedule as a whole names no deadline.
  expect(
    schedule?.years.find(({ requirementKind }) => requirementKind === 'final-sweep')?.year,
  ).toBe(2034);
  // With no deadline, no estimate and a ten-year regime, the explanation falls through to its last
  // sentence.
  expect(schedule && inheritedDeadlineExplanation(schedule)).toMatch(
    /^The model names no deadline/,
  );
});

type Told = Partial<InheritedAccountEvidence>;

/**
 * A year in which nothing is required and nothing is open. The deadline, the refusal and the
 * limitation are left out and not set to null, because the code compares with undefined and would
 * take a null for a value. The `accountId` has to equal the `id` in `accountOf`, or the year is
 * not matched to the account.
 */
const NOTHING_TOLD: InheritedAccountEvidence = {
  accountId: 'inherited',
  ownerPersonId: 'me',
  regime: 'ten-year-with-annual-rmds',
  matrixRow: 'R1',
  requirementKind: 'none',
  requiredAmount: 0,
  executedRequiredAmount: 0,
  voluntaryAmount: 0,
  disclosures: [],
  citations: [],
};

/**
 * The owner's death in 2024 matters to the cases below: an election for 2024 falls in the year of
 * death, one for 2025 does not.
 */
const accountOf = (type: 'traditional' | 'roth', beneficiary: InheritedBeneficiary) =>
  ({
    id: 'inherited',
    type,
    kind: 'ira',
    name: 'IRA of a parent',
    ownerPersonId: 'me',
    annualReturnPct: null,
    balance: 200_000,
    annualContribution: 0,
    inherited: { ownerDeathYear: 2024, decedentHadStartedRmds: true, beneficiary },
  }) as const;

/** Builds the schedule of an account from the given facts of each year. */
function scheduleOf(
  years: Readonly<Record<number, Told>>,
  beneficiary: InheritedBeneficiary = CHILD,
  type: 'traditional' | 'roth' = 'traditional',
): InheritedSchedule {
  // Integer keys are listed in ascending order however they were written, so the years arrive in
  // order, as the search for the last refusal and deadline needs. The keys come back as strings,
  // hence `Number`.
  const { accounts } = buildInheritedSchedules(
    { accounts: [accountOf(type, beneficiary)] },
    Object.entries(years).map(([year, told]) => ({
      year: Number(year),
      inheritedAccounts: [{ ...NOTHING_TOLD, ...told }],
    })),
  );
  const [schedule] = accounts;
  // Reached if `years` is empty, since an account without evidence gets no schedule.
  if (!schedule) throw new Error('There is no schedule');
  return schedule;
}

test('leaves out accounts that are not inherited, or that no year tells of', () => {
  const { accounts } = exampleOf('inherited-ira-beneficiary');
  // The year has no `inheritedAccounts` at all, which counts as an empty list. So even the two
  // inherited IRAs of the example are left out.
  expect(buildInheritedSchedules({ accounts }, [{ year: 2026 }])).toEqual({ accounts: [] });
});

/**
 * The `refusalCode` is what marks a year as after the death. The reason is given to show that it
 * does not replace an earlier refusal.
 */
const AFTER_DEATH: Told = {
  refusalCode: 'successor-clock-out-of-scope',
  refusalReason: 'beneficiary death starts the successor clock',
  disclosures: ['successor-clock-out-of-scope'],
};

test('gathers from all years what is open, and keeps the last refusal and deadline', () => {
  const years: Record<number, Told> = {
    2026: { classification: 'settled', finalDeadlineYear: 2033, citations: ['A', 'B'] },
    2027: {
      classification: 'unsettled',
      refusalReason: 'first',
      refusalCode: 'employer-plan',
      limitation: 'pre-2022-tables-not-carried',
      noticeWaived: true,
      disclosures: ['deemed-election-risk'],
    },
    2028: { finalDeadlineYear: 2034, refusalReason: 'last', citations: ['B', 'C'] },
    2029: { disclosures: ['deemed-election-risk'] },
  };
  const schedule = scheduleOf(years);
  // Reason and code are taken from the same year, the last one that refuses. 2028 gives no code,
  // so the result is null and not the 'employer-plan' of 2027.
  expect(schedule).toMatchObject({
    classification: 'unsettled',
    finalDeadlineYear: 2034,
    isRefusal: true,
    refusalReason: 'last',
    refusalCode: null,
    needsProfessionalConfirmation: true,
    citations: ['A', 'B', 'C'],
  });
  // There are three notes and not four, because the disclosure of 2029 repeats that of 2027.
  expect(schedule.notes).toEqual([
    expect.stringContaining('life-expectancy tables'),
    expect.stringContaining('notices waived'),
    expect.stringContaining('skips a required distribution'),
  ]);
  expect(inheritedDeadlineExplanation(schedule)).toMatch(/^2034 \(entire interest by end/);
  // The death hides the deadline of 2034 that 2028 gave, but the refusal stays 'last', since
  // refusals of successor years are skipped.
  expect(scheduleOf({ ...years, 2030: AFTER_DEATH })).toMatchObject({
    finalDeadlineYear: null,
    refusalReason: 'last',
    isSuccessorScope: true,
  });
});

test('names no deadline for an account whose facts are not modeled, not even an estimated one', () => {
  const trust: Told = { regime: 'unsupported', matrixRow: 'X3', refusalReason: 'a trust' };
  // The kind 'legacy' in a single year makes the schedule an estimate, whatever its regime, and
  // the sentence for estimates is chosen before the general one.
  const estimated: Told = { ...trust, requirementKind: 'legacy' };
  const unknown = scheduleOf({ 2026: trust });
  expect(inheritedDeadlineExplanation(unknown)).toMatch(/^The model names no/);
  expect(unknown.years[0]?.kindLabel).toBe('Not modeled');
  expect(inheritedDeadlineExplanation(scheduleOf({ 2026: estimated }))).toMatch(/^The simpler/);
});

test('asks for no confirmation of a schedule without open questions', () => {
  expect(scheduleOf({ 2026: { classification: 'settled' } })).toMatchObject({
    classification: 'settled',
    needsProfessionalConfirmation: false,
    notes: [],
  });
});

const SPOUSE = { ...CHILD, edbCategory: 'surviving-spouse' } as const;
/**
 * The second argument matters only if the election year is also the year of the death, 2024. Then
 * `true` puts the owner's rules off to the next year.
 */
const ownFrom = (treatAsOwnElectionYear: number, ownerYearOfDeathRmdSatisfied: boolean) => ({
  ...SPOUSE,
  election: 'treat-as-own' as const,
  treatAsOwnElectionYear,
  ownerYearOfDeathRmdSatisfied,
});
const WAITING: Told = { regime: 'spouse-remain-beneficiary' };
/**
 * This regime also covers heirs who are not spouses, so the label depends on `edbCategory` as
 * well. The cases below use it with both.
 */
const ROTH_WAITING: Told = { regime: 'roth-edb-life-expectancy' };
/**
 * Ends the waiting: the rows before it name its year as the start.
 */
const PAID: Told = { ...WAITING, requirementKind: 'annual-rmd' };

// In the last case, 2024 lies before the election of 2025 and finds no later row with an amount,
// so it names no year. 2025 has reached the election. 2026 has too, but the beneficiary's death is
// tested first.
test.each<{
  readonly beneficiary: InheritedBeneficiary;
  readonly years: Readonly<Record<number, Told>>;
  readonly labels: readonly string[];
}>([
  {
    beneficiary: SPOUSE,
    years: { 2024: WAITING, 2025: WAITING, 2026: PAID },
    labels: [
      'No amount required until 2026',
      'No amount required until 2026',
      'Annual distribution',
    ],
  },
  {
    beneficiary: SPOUSE,
    years: { 2024: ROTH_WAITING },
    labels: ['No amount required until commencement'],
  },
  { beneficiary: CHILD, years: { 2024: ROTH_WAITING }, labels: ['No amount required'] },
  {
    beneficiary: ownFrom(2024, true),
    years: { 2024: {}, 2025: {} },
    labels: [
      'Owner RMD rules apply from next year',
      'Owner RMD rules apply from the election year.',
    ],
  },
  {
    beneficiary: ownFrom(2024, false),
    years: { 2024: {} },
    labels: ['Owner RMD rules apply from the election year.'],
  },
  {
    beneficiary: ownFrom(2025, true),
    years: { 2024: WAITING, 2025: {}, 2026: AFTER_DEATH },
    labels: [
      'No amount required until commencement',
      'Owner RMD rules apply from the election year.',
      "What a successor must withdraw after the beneficiary's death is not modeled.",
    ],
  },
])('says of each year what must come out, or from when on (%#)', (expected) => {
  const { years } = scheduleOf(expected.years, expected.beneficiary);
  expect(years.map(({ kindLabel }) => kindLabel)).toEqual(expected.labels);
});

test('calls an account the spouse’s own by the election, or by what a year applies', () => {
  const transition: Told = { regime: 'spouse-treat-as-own-transition', matrixRow: 'S2' };
  const regime = 'spouse-treat-as-own-transition';
  // One year of transition names the whole schedule, although the first year says otherwise and no
  // election is recorded. The matrix row comes from that year too.
  expect(scheduleOf({ 2026: WAITING, 2027: transition }, SPOUSE)).toMatchObject({
    regime,
    matrixRow: 'S2',
    regimeLabel: 'Spouse treats account as own',
  });
  // Here the election alone decides. No year applies the transition, so the matrix row stays that
  // of the first year, and the label adds the recorded year.
  expect(scheduleOf({ 2026: WAITING }, ownFrom(2028, true))).toMatchObject({
    regime,
    matrixRow: 'R1',
    regimeLabel: 'Spouse treats account as own (from 2028)',
  });
});

// The five years that start with 2024 end with 2024 + 4 = 2028. A schedule from 2028 still touches
// them, one from 2029 does not.
test.each([
  { type: 'roth', firstYear: 2028, isOpen: true },
  { type: 'roth', firstYear: 2029, isOpen: false },
  { type: 'traditional', firstYear: 2028, isOpen: false },
] as const)(
  'warns of a $type account whose first of five years was 2024 in a schedule from $firstYear: $isOpen',
  ({ type, firstYear, isOpen }) => {
    const beneficiary = { ...CHILD, roth5YearStartYear: 2024 };
    // The row for 2030 lies past the five years in each case, which shows that the first row
    // decides.
    const schedule = scheduleOf({ [firstYear]: {}, 2030: {} }, beneficiary, type);
    expect(schedule.notes).toHaveLength(isOpen ? 1 : 0);
    expect(schedule.needsProfessionalConfirmation).toBe(isOpen);
  },
);

test('writes what is open in a year as sentences of one cell', () => {
  const disclosures = ['successor-clock-out-of-scope', 'deemed-election-risk'];
  // The pattern spans the end of one sentence and the start of the next, so it checks their order
  // and the space between them.
  expect(inheritedEvidenceNote({ disclosures })).toMatch(/ not modeled\. A spouse who /);
  expect(inheritedEvidenceNote({ disclosures: [] })).toBe('');
});
