import type { IntakeCandidate } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { groupedNumber } from '#engine/foundation/groupedNumber.ts';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { parseTarget } from '#engine/imports/planTargets.ts';
import { labelOfPath, screenLabelOf, words } from '#planner-ui/planFields/fieldLabels.ts';
import { filingStatusLabel } from '#planner-ui/planFields/filingStatuses.ts';

/**
 * A place in the plan as people call it: "Account 4: Cost basis". For a whole record, the name or
 * type in `value`.
 */
export function nameOfTarget(target: string, value?: unknown): string {
  const path = target.replaceAll(/\[(\d+)\]/g, '.$1');
  switch (parseTarget(target)?.kind) {
    case 'record':
      return (isPlainRecord(value) && (nameOf(value) || typeOf(value))) || labelOfPath(path);
    case 'objScalar':
      return screenLabelOf(path);
    default:
      return labelOfPath(path);
  }
}

/** A whole record or list in one line: "Brokerage · taxable · $206,667 · 12 fields". */
export function structuredSummary(value: object): string {
  if (Array.isArray(value)) return `${value.length} ${value.length === 1 ? 'entry' : 'entries'}`;
  const record = value as JsonRecord;
  const fields = Object.keys(record).length;
  return [
    nameOf(record),
    record['type'],
    moneyOf(record),
    `${fields} ${fields === 1 ? 'field' : 'fields'}`,
  ]
    .filter((part) => typeof part === 'string' && part !== '')
    .join(' · ');
}

const nameOf = ({ name, label }: JsonRecord): string =>
  [name, label].find((text): text is string => typeof text === 'string' && text.trim() !== '') ??
  '';

const typeOf = ({ type }: JsonRecord): string =>
  type === 'socialSecurity' ? 'Social Security' : typeof type === 'string' ? words(type) : '';

/** The fields that say what a record is worth or pays. The first one that a record has is shown. */
const MAIN_AMOUNTS = ['balance', 'value', 'annualGross', 'annualAmount', 'amount', 'monthlyAmount'];
/**
 * Amounts that `structuredSummary` shows with their field's name, because without it they could be
 * taken for the record's worth.
 */
const NAMED_AMOUNTS = ['piaMonthly', 'costBasis', 'annualContribution', 'monthlyPayment'];
const OTHER_AMOUNTS = ['baseAnnual', 'recentAnnualMagi', 'capitalLossCarryforward'];
const AMOUNTS = new Set([...MAIN_AMOUNTS, ...NAMED_AMOUNTS, ...OTHER_AMOUNTS]);

function moneyOf(record: JsonRecord): string {
  const isNumber = (key: string) => typeof record[key] === 'number';
  const main = MAIN_AMOUNTS.find(isNumber);
  if (main !== undefined) return dollars(Number(record[main]));
  const named = NAMED_AMOUNTS.find(isNumber);
  return named === undefined ? '' : `${named} ${dollars(Number(record[named]))}`;
}

const dollars = (amount: number) => `$${groupedNumber(amount)}`;

/**
 * A single value as people write it: "$202,540", "6.5%". The field at the end of `target` decides
 * the format.
 */
export function displayText(value: unknown, target: string): string {
  const field = target.slice(target.lastIndexOf('.') + 1);
  if (value === null || value === undefined) return '—';
  if (value === '') return '(empty)';
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  if (typeof value === 'number') {
    if (AMOUNTS.has(field)) return dollars(value);
    return field.endsWith('Pct') ? `${value}%` : String(value);
  }
  return field === 'filingStatus' ? filingStatusLabel(String(value)) : String(value);
}

/**
 * The value that the saved plan had at a candidate's target when the intake was created, or a text
 * that says why there is none.
 */
export function selectedRefreshValue({ refresh }: Pick<IntakeCandidate, 'refresh'>): string {
  const path = refresh?.selectedTargetPath;
  if (path === undefined) return 'Choose a target';
  const option = refresh?.targetOptions.find((one) => one.path === path);
  return option ? displayText(option.currentValue, path) : 'Target unavailable';
}
