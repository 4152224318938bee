import { isPlainRecord, type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';

/** What a refresh renews of a plan. Of Social Security it renews nothing. */
export type RefreshableField = 'annualGross' | 'annualAmount' | 'amount' | 'recentAnnualMagi';

/** What tells an income of a plan from all others. */
export interface IncomeTargetBinding {
  readonly path: string;
  readonly incomeId: string;
  readonly semanticKey: string;
}

export const MAGI_PATH = 'assumptions.recentAnnualMagi';

const AMOUNT_FIELDS: Readonly<Record<string, RefreshableField>> = {
  wages: 'annualGross',
  recurring: 'annualAmount',
  oneTime: 'amount',
};

export function amountFieldOf(income: { readonly type?: unknown }): RefreshableField | undefined {
  return AMOUNT_FIELDS[String(income.type)];
}

/**
 * The incomes that have this amount, in the plan's order, each with what tells it from the others.
 * Reads plans of any version as they are stored.
 */
export function incomeTargetBindings(
  plan: unknown,
  field: RefreshableField,
): readonly IncomeTargetBinding[] {
  const { incomes, household } = isPlainRecord(plan) ? plan : {};
  const people = recordsOf(isPlainRecord(household) ? household['people'] : undefined);
  return recordsOf(incomes).flatMap((income, index) =>
    amountFieldOf(income) === field
      ? {
          path: `incomes[${index}].${field}`,
          incomeId: stringField(income, 'id'),
          semanticKey: semanticKeyOf(income, people),
        }
      : [],
  );
}

/** What is none keeps its place, for paths count it. */
function recordsOf(list: unknown): readonly JsonRecord[] {
  return Array.isArray(list) ? list.map((item) => (isPlainRecord(item) ? item : {})) : [];
}

function semanticKeyOf(income: JsonRecord, people: readonly JsonRecord[]): string {
  const label = normalizeUnicodeText(stringField(income, 'label'));
  switch (income['type']) {
    case 'wages': {
      const personId = stringField(income, 'personId');
      const earner = people.find(({ id }) => id === personId);
      return wagesKey(personId, earner ? stringField(earner, 'dob') : '');
    }
    case 'oneTime':
      return ['oneTime', label, income['year']].join('\0');
    default:
      return ['recurring', label].join('\0');
  }
}

/** A label of signs alone names nothing. */
export const hasNoLabel = (semanticKey: string) => semanticKey.split('\0')[1] === '';

export const wagesKey = (personId: string, dob: string) => ['wages', personId, dob].join('\0');

/** The letters and digits of a text alone. Keys with it are stored, so it never changes. */
export function normalizeUnicodeText(raw: string): string {
  const words = raw
    .normalize('NFKC')
    .toLowerCase()
    .match(/[\p{L}\p{N}][\p{L}\p{N}\p{M}]*/gu);
  return words?.join(' ') ?? '';
}
