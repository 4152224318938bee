import type { Plan } from '#engine/model/plan.ts';
import { FIELD_RECORDS, fieldRecordOf } from './fieldRecords.ts';
import { GROUP_LABELS, ITEM_NAMES } from './placeNames.ts';
import { SECTION_BY_ROOT } from './sectionOfPath.ts';
import { startYearAsOfShort, startYearDollarsWord } from './startYearWords.ts';

/** What people call the field of a plan path: "Person 1: Date of birth". */
export function labelOfPath(path: string, plan?: Plan): string {
  if (path === '' || path === '$' || path === '(root)') return 'Plan';
  if (path === 'household.capitalLossCarryforward') return 'Capital loss carryforward';
  return labelOfSegments(path.split('.'), plan);
}

export function labelOfSegments(segments: readonly string[], plan?: Plan): string {
  if (segments.length === 0) return 'Plan';
  const { place, field } = placeOfField(segments, plan);
  return place === '' || place === field ? field : `${place}: ${field}`;
}

/** The label of a field, and of the item or group around it that tells which field is meant. */
export function placeOfField(
  segments: readonly string[],
  plan?: Plan,
): { readonly place: string; readonly field: string } {
  const leaf = segments.at(-1) ?? '';
  const parent = segments.at(-2) ?? '';
  if (isPosition(leaf) && parent !== '') return { place: '', field: itemLabel(parent, leaf) };

  let item = '';
  let group = '';
  let trail: string[] = [];
  for (let at = 0; at < segments.length - 1; at += 1) {
    const name = segments[at] ?? '';
    const next = segments[at + 1] ?? '';
    const groupLabel = GROUP_LABELS.get(name);
    if (isPosition(next)) {
      item = socialSecurityOf(name, next, plan) ?? itemLabel(name, next);
      trail = [];
      at += 1;
    } else if (groupLabel !== undefined) {
      group = groupLabel;
      trail = [];
    } else if (at > 0 || !SECTION_BY_ROOT.has(name)) {
      trail.push(leafLabel(name));
    }
  }
  const path = segments.join('.');
  const label = fieldRecordOf(path)?.messageLabel ?? recordedLabelOf(path, plan);
  return { place: item || group, field: label ?? [...trail, leafLabel(leaf)].join(' › ') };
}

/** The label of a plan path's field on its page, unless the page sets another one. */
export function screenLabelOf(path: string, plan?: Plan): string {
  return recordedLabelOf(path, plan) ?? leafLabel(path.split('.').at(-1) ?? '');
}

function recordedLabelOf(path: string, plan?: Plan): string | undefined {
  const record = fieldRecordOf(path);
  const [list, position] = path.split('.');
  const type = list === 'accounts' && plan?.accounts[Number(position)]?.type;
  return (type && record?.ofType?.[type]) || record?.label;
}

function socialSecurityOf(list: string, position: string, plan?: Plan): string | null {
  const income = list === 'incomes' ? plan?.incomes[Number(position)] : undefined;
  if (income?.type !== 'socialSecurity') return null;
  const person = plan?.household.people.find(({ id }) => id === income.personId);
  return person === undefined ? 'Social Security' : `Social Security (${person.name})`;
}

export function itemLabel(list: string, position: string): string {
  if (!isIndex(position)) return `${words(list)} ${position}`;
  return `${ITEM_NAMES.get(list) ?? words(list.replace(/s$/, ''))} ${Number(position) + 1}`;
}

/** Whether a segment of a path is an index of a list, or a year that serves as a key. */
export function isPosition(segment: string): boolean {
  return /^[0-9]+$/.test(segment);
}

function isIndex(segment: string): boolean {
  return isPosition(segment) && !(segment.length === 4 && Number(segment) >= 1900);
}

/** Adapts "today's $" and "(today)" in a label to the dollars that the plan's amounts are in. */
export function dollarsLabelFor(label: string, plan?: Plan): string {
  if (plan === undefined) return label;
  return label
    .replace("today's $", () => `${startYearDollarsWord(plan)} $`)
    .replace('(today)', () => `(${startYearAsOfShort(plan)})`);
}

/**
 * The label of the field whose path ends with `name`. If there are several, takes the one with the
 * shortest path, and among those the first in `FIELD_RECORDS`.
 */
export function leafLabel(name: string): string {
  return LABELS_BY_NAME.get(name) ?? words(name);
}

const LABELS_BY_NAME: ReadonlyMap<string, string> = new Map(
  [...FIELD_RECORDS]
    .map(([key, { label }]) => ({ names: key.split('.'), label }))
    .sort((a, b) => a.names.length - b.names.length)
    // Reversed, because a map keeps the last entry for a name.
    .reverse()
    .map(({ names, label }) => [names.at(-1) ?? '', label]),
);

/** A member's name as people would write it: `piaMonthly` as "PIA monthly". */
export function words(name: string): string {
  const text = name
    .replace(/([a-z0-9])(?=[A-Z])/g, '$1 ')
    .replaceAll('_', ' ')
    .toLowerCase()
    .split(' ')
    .map((word) => (ACRONYMS.has(word) ? word.toUpperCase() : word))
    .join(' ');
  return text.charAt(0).toUpperCase() + text.slice(1);
}

const ACRONYMS: ReadonlySet<string> = new Set(
  'us hsa ira rmd rmds qcd magi agi pia fra ss aca irmaa ltc tips salt cola niit ptc sepp amt edb qlac hecm'.split(
    ' ',
  ),
);
