import { isPlainRecord, type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';

/** A record of the CRM's, its id as text. Nothing else of it is known to be as it should. */
export interface ProviderRow {
  readonly id: string;
  readonly [member: string]: unknown;
}

/** Those that can be told apart; whatever else a list holds is passed over. */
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

/** A person's name as lists of people are sorted; empty for whoever is no person. */
export function sortedName(record: JsonRecord): string {
  const names = [stringField(record, 'last_name'), stringField(record, 'first_name')];
  return names.filter(Boolean).join(', ');
}
