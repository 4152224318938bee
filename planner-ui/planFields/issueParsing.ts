import type { Plan } from '#engine/model/plan.ts';
import { boundInDisplayUnit } from './fieldBounds.ts';
import { dollarsLabelFor, labelOfPath, leafLabel } from './fieldLabels.ts';
import { type PlanSection, sectionOfPath } from './sectionOfPath.ts';

/** An issue that the plan's check found, with the label of its field and advice for the user. */
export interface ParsedIssue {
  readonly path: string;
  /** The message as the plan's check wrote it. */
  readonly message: string;
  readonly section: PlanSection | 'unknown';
  readonly label: string;
  readonly advice: string;
}

/** The path of issues about the plan as a whole. */
export const WHOLE_PLAN = '(root)';

export function parseIssues(issues: readonly string[], plan?: Plan): readonly ParsedIssue[] {
  return issues.map((issue) => parseIssue(issue, plan));
}

export function parseIssue(issue: string, plan?: Plan): ParsedIssue {
  const { path, message } = splitIssue(issue);
  return {
    path,
    message,
    section: sectionOfPath(path),
    label: dollarsLabelFor(labelOfPath(path, plan), plan),
    advice: adviceOf(message, path),
  };
}

export function splitIssue(issue: string): Pick<ParsedIssue, 'path' | 'message'> {
  const end = issue.indexOf(': ');
  if (end === -1) return { path: WHOLE_PLAN, message: issue };
  const path = issue.slice(0, end);
  return { path: path === '$' ? WHOLE_PLAN : path, message: issue.slice(end + 2) };
}

/**
 * Tells the user what to do about a message of the plan's check. Messages that no rule covers stay
 * as they are, except that labels replace the names of the plan's members.
 */
export function adviceOf(message: string, path: string): string {
  const advice = CUSTOM_ADVICE.get(message) ?? limitAdvice(message, path);
  if (advice !== null) return advice;
  if (message === 'Invalid input') return 'Enter a valid value';
  const known = ADVICE_BY_START.find(([start]) => message.startsWith(start));
  if (known !== undefined) return known[1];
  // This message quotes an account's name, which may look like a member's and must not change.
  return message.startsWith('The lump-sum election is dated ')
    ? message
    : humanizeSchemaKeys(message);
}

const CUSTOM_ADVICE: ReadonlyMap<string, string> = new Map([
  [
    "cashValueSchedule is required when cashValueMode is 'schedule'",
    'Add at least one schedule row, or grow cash value by a flat rate',
  ],
  ["premiumEndAge is required when premiumMode is 'untilAge'", 'Enter the age premiums end'],
]);

const ADVICE_BY_START: readonly (readonly [start: string, advice: string])[] = [
  ['Too small: expected array ', 'Add at least one entry'],
  ['Too small: expected string ', 'Enter a value'],
  ['Invalid input: expected number', 'Enter a number'],
  ['Invalid input: expected string', 'Enter a value'],
  ['Invalid input: expected boolean', 'Choose on or off'],
  ['Invalid option', 'Choose one of the listed options'],
  ['Invalid date', 'Enter a valid date'],
  // Does not repeat the format, because a date field may show year, month and day in another order.
  ['expected YYYY-MM-DD', 'Enter a valid date'],
  ['Invalid string: must match pattern', 'Enter a valid value'],
  ['an inherited Roth account must carry beneficiary facts', 'Choose who inherited the account'],
  ['edbCategory is required', 'Choose a category'],
  ['beneficiaryBirthYear is required', 'Enter a year'],
  ['soleBeneficiary is required', 'Choose an answer'],
  ['provenance.source must be', 'Enter a value'],
  ['provenance.asOf must be', 'Enter a valid date'],
  // These messages name people and accounts by their ids, which mean nothing to the user.
  ['unknown person id', 'This person is no longer in the plan'],
  ['unknown account id', 'This account is no longer in the plan'],
  ['account "', 'This account belongs to somebody else'],
];

const LIMIT_WORDS: ReadonlyMap<string, string> = new Map([
  ['small >=', 'at least'],
  ['small >', 'more than'],
  ['big <=', 'at most'],
  ['big <', 'less than'],
]);

function limitAdvice(message: string, path: string): string | null {
  const [, size, sign, limit] =
    /^Too (small|big): expected .* to be ([<>]=?)(-?[\d.]+)/.exec(message) ?? [];
  const limitWords = LIMIT_WORDS.get(`${size} ${sign}`);
  if (limitWords === undefined || limit === undefined) return null;
  return `Must be ${limitWords} ${boundInDisplayUnit(limit, path)}`;
}

/**
 * Replaces the names of the plan's members with their labels. Takes every camel-case word for such
 * a name.
 */
export function humanizeSchemaKeys(message: string): string {
  return message.replace(/\b[a-z]+[A-Z][A-Za-z0-9]*\b/g, (name) => `“${leafLabel(name)}”`);
}

/** The number that a field adds to the stored value for display. */
export function displayOffsetOf(path: string, plan?: Plan): number {
  const [, position] = /^incomes\.([0-9]+)\.disability\.onsetAge$/.exec(path) ?? [];
  const income = position === undefined ? undefined : plan?.incomes[Number(position)];
  if (income?.type !== 'socialSecurity') return 0;
  // The plan stores an age, but the field shows the calendar year in which the person reaches it.
  const person = plan?.household.people.find(({ id }) => id === income.personId);
  return person === undefined ? 0 : Number(person.dob.slice(0, 4));
}

/** Adapts the limit in a piece of advice to a field that shows its value with an offset. */
export function offsetAdvice(advice: string, offset: number): string {
  if (offset === 0) return advice;
  return advice.replace(
    /^(Must be (?:at least|at most|more than|less than) )(-?[\d.]+)$/,
    (_, words: string, limit: string) => `${words}${Number(limit) + offset}`,
  );
}
