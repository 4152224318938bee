import type { JsonRecord } from '../../foundation/jsonValues.ts';
import type { ActionReasonCode } from '../../model/actionReasons.ts';
import { isUsdCents, type PositiveUsdCents } from '../../model/fieldKinds.ts';
import type { Plan } from '../../model/planSchema.ts';
import { type AllocatorIssue, allocatorIssue, invalidIntent } from './allocatorIssue.ts';

interface SoughtRow {
  readonly field: string;
  readonly code: ActionReasonCode;
  /** The message if no id is given. */
  readonly required: string;
  /** How messages refer to the id. */
  readonly name: string;
}

/**
 * Collects what is wrong with an intent, which is an action that has no ids yet. The issues are in
 * the order of the checks.
 */
export class IntentReview {
  readonly issues: AllocatorIssue[] = [];

  constructor({ id }: Plan) {
    if (isStableId(id)) return;
    const detail =
      'The Plan requires a nonblank stable ID before candidate identities can be allocated.';
    this.issues.push(
      allocatorIssue('missingIdentity', 'plan.id', detail, 'required-facts-missing'),
    );
  }

  checkMembers(
    record: JsonRecord,
    expected: readonly string[],
    refusalOf: (name: string) => { field: string; detail: string },
  ): void {
    const others = Object.keys(record).filter((name) => !expected.includes(name));
    for (const name of others.sort()) {
      const { field, detail } = refusalOf(name);
      this.issues.push(invalidIntent(field, detail));
    }
  }

  checkCents(cents: unknown, field: string, detail: string): void {
    if (!isPositiveUsdCents(cents)) this.refuseAmount(field, detail);
  }

  refuseAmount(field: string, detail: string): void {
    this.issues.push(allocatorIssue('amountMismatch', field, detail, 'allocation-total-mismatch'));
  }

  /**
   * Returns the row with `id`. If there is none or more than one, adds an issue and returns null.
   */
  soleRow<Row extends { readonly id: string }>(
    rows: readonly Row[],
    id: unknown,
    { field, code, required, name }: SoughtRow,
  ): Row | null {
    const refuse = (kind: 'missingIdentity' | 'ambiguousIdentity', detail: string) => {
      this.issues.push(allocatorIssue(kind, field, detail, code));
      return null;
    };
    if (!isStableId(id)) return refuse('missingIdentity', required);
    const [row, ...others] = rows.filter((candidate) => candidate.id === id);
    if (row === undefined) {
      return refuse('missingIdentity', `The selected ${name} does not exist in the Plan.`);
    }
    return others.length === 0
      ? row
      : refuse('ambiguousIdentity', `The selected ${name} is duplicated in the Plan.`);
  }
}

export function isPositiveUsdCents(value: unknown): value is PositiveUsdCents {
  return isUsdCents(value) && value > 0;
}

export function isStableId(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}
