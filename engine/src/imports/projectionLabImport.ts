import { sumOf } from '../foundation/sumOf.ts';
import { createEmptyPlan } from '../model/emptyPlan.ts';
import type { Plan } from '../model/planSchema.ts';
import { checkedDraft, type ReaderAnswer } from './checkedDraft.ts';
import { plainDollars } from './dollarTexts.ts';
import { assumedItem, type ImportReviewLine, skippedItem, unmappedItem } from './importReview.ts';
import { newRecordId } from './newRecordId.ts';
import { draftProjectionLabAccount } from './projectionLabAccounts.ts';
import { type ExportedRecord, readProjectionLabExport } from './projectionLabExport.ts';
import { firstDollars, firstString } from './projectionLabReaders.ts';

/** Drafts a plan from the data that ProjectionLab lets its users download. */
export function mapProjectionLabExport(json: string, newId = newRecordId): ReaderAnswer {
  const read = readProjectionLabExport(json);
  if (!read.ok) return read;
  const { accounts, incomes, expenses, milestones, user } = read.sections;
  const plan = createEmptyPlan({ name: 'Imported from ProjectionLab', newId });
  // Each step puts what it can into the plan, and says what it did.
  return checkedDraft(plan, [
    takeBirthYear(plan, user),
    filingStatusAndState(plan),
    ...takeRetirementAge(plan, milestones),
    ...accounts.flatMap((account) => draftProjectionLabAccount(plan, account, newId)),
    ...incomes.map((income) => takeIncome(plan, income, newId)),
    takeSpending(plan, expenses),
    CHOICES_STAY,
  ]);
}

function takeBirthYear({ household }: Plan, { record, path }: ExportedRecord): ImportReviewLine {
  const year = record['birthYear'];
  const [person] = household.people;
  if (!person || !(Number.isInteger(year) && Number(year) > 1900 && Number(year) < 2100)) {
    return unmappedItem(
      'Date of birth',
      'The export carried no readable birth year. Set your date of birth on the Household screen.',
      { kind: 'none', note: 'the export carried no readable birth year' },
    );
  }
  person.dob = `${year}-07-01`;
  return assumedItem(
    `Birth year ${year}`,
    'Date of birth set to July 1 of your ProjectionLab birth year. Set the exact date on the Household screen.',
    { kind: 'jsonPath', path: `${path}.birthYear` },
    'household.people[0].dob',
  );
}

const filingStatusAndState = ({ household }: Plan): ImportReviewLine =>
  assumedItem(
    'Filing status & state',
    `Filing status defaulted to single and state to ${household.state}, ProjectionLab exports do not carry them. Set both on the Household screen.`,
    { kind: 'none', note: 'ProjectionLab exports do not carry filing status or state' },
  );

function takeRetirementAge(
  { household }: Plan,
  milestones: readonly ExportedRecord[],
): ImportReviewLine[] {
  const [person] = household.people;
  for (const { record, path } of milestones) {
    const name = firstString(record, 'name', 'label') ?? '';
    const age = record['age'];
    if (!person || !/retire/i.test(name)) continue;
    if (typeof age !== 'number' || age < 30 || age > 80) continue;
    person.retirementAge = age;
    return [
      {
        status: 'mapped',
        source: `Milestone "${name}"`,
        detail: `Retirement age set to ${age}.`,
        locator: { kind: 'jsonPath', path: `${path}.age` },
        confidence: 'exact',
        target: 'household.people[0].retirementAge',
      },
    ];
  }
  return [];
}

function takeIncome(
  { household, incomes }: Plan,
  { record, path }: ExportedRecord,
  newId: () => string,
): ImportReviewLine {
  const name = firstString(record, 'name', 'label') ?? 'Income';
  const type = firstString(record, 'type', 'category') ?? '';
  const amount = firstDollars(record, 'annualAmount', 'annual', 'amount');
  const locator = { kind: 'jsonPath', path } as const;
  const target = `incomes[${incomes.length}]`;
  if (amount === undefined) {
    return skippedItem(name, 'Income source had no readable annual amount.', locator);
  }
  if (WAGES.test(type) || WAGES.test(name)) {
    incomes.push({
      type: 'wages',
      id: newId(),
      personId: household.people[0]?.id ?? '',
      annualGross: amount,
      endAge: null,
      realGrowthPct: 0,
    });
    return {
      status: 'mapped',
      source: name,
      detail: `Imported as wages of ${plainDollars(amount)} /yr until retirement.`,
      locator,
      confidence: WAGES.test(type) ? 'exact' : 'assumed',
      target,
    };
  }
  if (SOCIAL_SECURITY.test(`${type} ${name}`)) {
    return unmappedItem(
      name,
      'Social Security needs a claim age and benefit basis. Set it up on the Social Security screen (you can import your SSA statement there).',
      locator,
    );
  }
  incomes.push({
    type: 'recurring',
    id: newId(),
    label: name,
    annualAmount: amount,
    startYear: null,
    endYear: null,
    inflationAdjusted: true,
    taxTreatment: 'ordinary',
  });
  return assumedItem(
    name,
    `Imported as recurring ordinary income of ${plainDollars(amount)} /yr with no end year, set dates and tax treatment on the Income screen.`,
    locator,
    target,
  );
}

const WAGES = /employment|salary|wage|job|work/i;
/** "SSA" and "SS" must be whole words, because "massage practice" contains "ssa". */
const SOCIAL_SECURITY = /social security|\b(?:ssa|ss)\b/i;

function takeSpending({ expenses }: Plan, exported: readonly ExportedRecord[]): ImportReviewLine {
  const readable = exported.flatMap(({ record, path }) => {
    const amount = firstDollars(record, 'annualAmount', 'annual', 'amount');
    return amount === undefined ? [] : { amount, path, name: firstString(record, 'name', 'label') };
  });
  const total = sumOf(readable.map(({ amount }) => amount));
  if (total === 0) {
    return unmappedItem(
      'Spending',
      'No readable expenses in the export. Set baseline spending on the Spending screen.',
      { kind: 'none', note: 'no readable expenses in the export' },
    );
  }
  expenses.baseAnnual = total;
  return {
    status: 'defaulted',
    source: readable.flatMap(({ name }) => name ?? []).join(', ') || 'Expenses',
    detail: `Baseline annual spending set to the ${plainDollars(total)} sum of your ProjectionLab expenses, Corvanta models one baseline plus phases/goals, so re-shape it on the Spending screen (healthcare is modeled separately).`,
    locator: {
      kind: 'derived',
      from: readable.map(({ path }) => ({ kind: 'jsonPath', path })),
      note: 'summed annual expenses',
    },
    confidence: 'derived',
    target: 'expenses.baseAnnual',
  };
}

const CHOICES_STAY = unmappedItem(
  'Strategies, assumptions & scenarios',
  'Withdrawal strategy, Roth conversions, market assumptions, and scenarios do not transfer between tools. Review the Strategy and Assumptions screens.',
  {
    kind: 'none',
    note: 'withdrawal strategy, conversions, assumptions, and scenarios do not transfer between tools',
  },
);
