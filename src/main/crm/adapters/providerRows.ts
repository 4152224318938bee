import { isPlainRecord, type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';

/** A record of the CRM, with its id as text. The types of its other members are not checked. */
export interface ProviderRow {
  readonly id: string;
  readonly [member: string]: unknown;
}

/** Returns the records of a list that have an id, and skips everything else. */
export function providerRows(list: unknown): ProviderRow[] {
  if (!Array.isArray(list)) return [];
  return list.flatMap((row: unknown) => {
    const id = providerIdOf(row);
    return id === null ? [] : { ...(row as object), id };
  });
}

export function providerIdOf(row: unknown): string | null {
  const id = isPlainRecord(row) ? row['id'] : null;
  return typeof id === 'number' || (typeof id === 'string' && id) ? String(id) : null;
}

/** A person's name in the form “Callahan, Maureen”. Empty if the record has neither name. */
export function sortedName(record: JsonRecord): string {
  const names = [stringField(record, 'last_name'), stringField(record, 'first_name')];
  return names.filter(Boolean).join(', ');
}
