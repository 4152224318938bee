import { plainLetters } from '#planner-ui/kit/plainLetters.ts';
import type { ConnectionData, StagedChange } from '#window-bridge/integrationsApi.ts';

/** A household or a person of the CRM. Several staged changes can be about the same one. */
export interface CrmRecord {
  readonly key: string;
  readonly kind: 'Household' | 'Person';
  readonly providerId: string;
  readonly name: string;
  /** Whether the user has accepted the record as this client's. */
  readonly isLinked: boolean;
  /** The record's staged changes that wait for a decision. */
  readonly pending: readonly StagedChange[];
}

/** Groups the staged changes by CRM record, in the order in which the records first appear. */
export function crmRecordsOf({
  staged,
  contactLinks,
}: Pick<ConnectionData, 'staged' | 'contactLinks'>): readonly CrmRecord[] {
  const linkedIds = new Set(contactLinks.map(({ providerId }) => providerId));
  const byRecord = Map.groupBy(staged, ({ field, providerId }) => `${field} ${providerId}`);
  return Array.from(byRecord, ([key, changes]) => {
    const [{ field, providerId, normalizedValue }] = changes as [StagedChange];
    const isHousehold = field === 'household.external-id';
    return {
      key,
      kind: isHousehold ? 'Household' : 'Person',
      providerId,
      // The newest name, because the record may have been renamed in the CRM.
      name: changes.findLast(({ name }) => name)?.name ?? formatStagedValue(normalizedValue),
      isLinked: isHousehold
        ? changes.some(({ decisionState }) => decisionState === 'accepted')
        : linkedIds.has(providerId),
      pending: changes.filter(({ decisionState }) => decisionState === 'pending'),
    };
  });
}

export function formatStagedValue(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value === null || value === undefined) return '—';
  try {
    return JSON.stringify(value) ?? '—';
  } catch {
    return '—';
  }
}

/** Returns the records that have every word of `text` in their name or id. */
export function recordsWith(text: string, records: readonly CrmRecord[]): readonly CrmRecord[] {
  const words = plainLetters(text).split(/\s+/);
  return records.filter(({ name, providerId }) => {
    const letters = plainLetters(`${name} ${providerId}`);
    return words.every((word) => letters.includes(word));
  });
}

/** "Callahan, Maureen and Pat", "Maureen Callahan" and "The Callahan family" are all Callahans. */
export function familyNameIn(clientName: string): string {
  const [beforeComma = '', ...rest] = clientName.split(',');
  if (rest.length > 0) return beforeComma.trim();
  const words = clientName.trim().split(/\s+/);
  return words.findLast((word) => !/^(family|household)$/i.test(word)) ?? '';
}
