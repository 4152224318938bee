import { isPlainRecord, type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';

/** The amounts of a plan that a refresh can change. Those of Social Security are not among them. */
export type RefreshableField = 'annualGross' | 'annualAmount' | 'amount' | 'recentAnnualMagi';

/** Distinguishes an income of a plan from all others. */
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
 * Returns the incomes of a plan that have the amount `field`, in the plan's order. Accepts stored
 * plans of any version.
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

/**
 * Replaces each item that is no record with an empty record. The item must not be left out, because
 * paths count every item.
 */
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

/** Whether an income's label has no letters or digits, so that it cannot identify the income. */
export const hasNoLabel = (semanticKey: string) => semanticKey.split('\0')[1] === '';

export const wagesKey = (personId: string, dob: string) => ['wages', personId, dob].join('\0');

/**
 * Returns the words of a text in lower case, without punctuation. The result must never change,
 * because keys that contain it are stored.
 */
export function normalizeUnicodeText(raw: string): string {
  const words = raw
    .normalize('NFKC')
    .toLowerCase()
    .match(/[\p{L}\p{N}][\p{L}\p{N}\p{M}]*/gu);
  return words?.join(' ') ?? '';
}
