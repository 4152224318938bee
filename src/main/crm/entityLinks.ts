import type { RecordReaders } from './recordState.ts';

/** The contact in the CRM to which all that a connection sends belongs. */
export function linkedContactProviderId(
  records: Pick<RecordReaders, 'listLinks'>,
  connectionId: string,
): string | null {
  const links = records.listLinks(connectionId);
  const anchor = links.find(({ role }) => role === 'activity-anchor');
  if (anchor) return anchor.providerId;
  const [contact, another] = links.filter(({ role }) => role === 'contact');
  return contact && !another ? contact.providerId : null;
}
