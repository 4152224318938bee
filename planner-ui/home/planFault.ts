import { isPlainRecord, ownMember, stringField } from '#engine/foundation/jsonValues.ts';
import { possessiveOf } from '#engine/model/possessiveOf.ts';
import { displayScaleFor } from '../planFields/fieldBounds.ts';
import { isPosition, itemLabel, placeOfField } from '../planFields/fieldLabels.ts';
import { parseIssue } from '../planFields/issueParsing.ts';
import { issuePathSegments } from '../planFields/issueQueries.ts';
import { ITEM_NAMES } from '../planFields/placeNames.ts';

/** Something that is wrong with a plan that could not be read. */
export interface PlanFault {
  /** Says what is wrong, where in the plan and, if known, what would be right. */
  readonly sentence: string;
  /** The original text of the plan's check, for people who look into the cause. */
  readonly issue: string;
}

/**
 * Describes an issue for people who do not see the field that it concerns, because the plan was not
 * opened.
 */
export function planFault(issue: string, document: unknown): PlanFault {
  const segments = issuePathSegments(issue);
  const place = placeName(segments, document);
  const sentence = faultSentence(issue, segments, place, valueAt(document, segments));
  return { issue, sentence: sentence.charAt(0).toUpperCase() + sentence.slice(1) };
}

function faultSentence(
  issue: string,
  segments: readonly string[],
  place: string,
  value: unknown,
): string {
  const { path, message, advice } = parseIssue(issue);
  const [, fault, named] = /^(unknown|duplicate) (.+) id "/.exec(message) ?? [];
  if (fault === 'unknown') {
    return `${place} names ${named === 'person' ? 'a person' : `an ${named}`} that the plan does not have.`;
  }
  if (fault === 'duplicate') return `${place} has the same ID as another ${named}.`;
  const isDateWrong = message === 'expected YYYY-MM-DD';
  // Most messages have enough `advice`. Only wrong dates and general messages such as "Invalid
  // input" also need the name and the value of the entry.
  if (!isDateWrong && !/^(Invalid|Too small|Too big)\b/.test(message)) {
    return `${place}: ${advice}.`;
  }
  const entry = entryName(segments, place);
  const isEmpty = value === '' || (Array.isArray(value) && value.length === 0);
  if (isEmpty || value === undefined || value === null) return `${entry} is missing.`;
  if (typeof value === 'object') return `${entry} cannot be read.`;

  const shown = typeof value === 'number' ? inFieldUnit(value, path) : String(value);
  const wrong = `${entry} cannot be ${shown.length > 40 ? `${shown.slice(0, 40)}…` : shown}.`;
  if (isDateWrong) return `${wrong} Write it like 1955-03-21.`;
  if (advice.startsWith('Must be')) return `${wrong} It ${lowerFirst(advice)}.`;
  return advice === 'Enter a number' ? `${wrong} It must be a number.` : wrong;
}

/**
 * Converts a value to the unit of its field, which `advice` refers to: the plan stores 1.1 where
 * the field shows 110.
 */
function inFieldUnit(value: number, path: string): string {
  return String(Number((value * displayScaleFor(path)).toPrecision(15)));
}

/** "Ann's date of birth", "“Balance” in the account Savings" */
function entryName(segments: readonly string[], place: string): string {
  if (isPosition(segments.at(-1) ?? '')) return place;
  const { field } = placeOfField(segments);
  return segments[1] === 'people'
    ? `${possessiveOf(place)} ${lowerFirst(field)}`
    : `“${field}” in ${place}`;
}

/** "Ann", "the account Savings", "contribution phase 2 of the account Savings", "Healthcare" */
function placeName(segments: readonly string[], document: unknown): string {
  const at = segments.findIndex(isPosition);
  if (at < 1) return placeOfField(segments).place || 'the plan';
  const record = recordName(segments.slice(0, at + 1), document);
  const inner = segments.slice(at + 1);
  return inner.some(isPosition) ? `${lowerFirst(placeOfField(inner).place)} of ${record}` : record;
}

function recordName(path: readonly string[], document: unknown): string {
  const [list = '', position = ''] = path.slice(-2);
  const record = valueAt(document, path);
  const noun = lowerFirst(ITEM_NAMES.get(list) ?? 'record');
  if (!isPlainRecord(record)) return lowerFirst(itemLabel(list, position));

  const name = stringField(record, 'name').trim() || stringField(record, 'label').trim();
  if (name !== '') return list === 'people' ? name : `the ${noun} ${name}`;
  const people = valueAt(document, ['household', 'people']);
  const person = (Array.isArray(people) ? people : [])
    .filter(isPlainRecord)
    .find(({ id }) => id !== undefined && id === record['personId']);
  if (person === undefined || stringField(person, 'name') === '') {
    return lowerFirst(itemLabel(list, position));
  }
  const isBenefit = record['type'] === 'socialSecurity';
  return `${possessiveOf(stringField(person, 'name'))} ${isBenefit ? 'Social Security' : noun}`;
}

function valueAt(document: unknown, path: readonly string[]): unknown {
  return path.reduce<unknown>((value, segment) => {
    if (Array.isArray(value)) return value[Number(segment)];
    return isPlainRecord(value) ? ownMember(value, segment) : undefined;
  }, document);
}

function lowerFirst(label: string): string {
  return /^[A-Z][a-z]/.test(label) ? label.charAt(0).toLowerCase() + label.slice(1) : label;
}
