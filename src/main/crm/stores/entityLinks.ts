import { areDistinct } from '#archive-parser/records/recordKinds.ts';
import type { ConnectorEntityLink } from './recordRows.ts';
import type { RecordReaders, RecordTransaction } from './recordState.ts';

/**
 * The id of the contact in the CRM that a connection exports everything to: the activity anchor, or
 * else the only linked contact. Null if there is neither.
 */
export function linkedContactProviderId(
  records: Pick<RecordReaders, 'listLinks'>,
  connectionId: string,
): string | null {
  const links = records.listLinks(connectionId);
  const anchor = links.find(isActivityAnchorLink);
  if (anchor) return anchor.providerId;
  const [contact, another] = links.filter(isContactRoleLink);
  return contact && !another ? contact.providerId : null;
}

interface AnchorChoice {
  readonly connectionId: string;
  /** The link of the contact that becomes the activity anchor. */
  readonly linkId: string;
  readonly nowIso: string;
  readonly newId: () => string;
}

export function setActivityAnchorIn(
  records: RecordTransaction,
  { connectionId, linkId, nowIso, newId }: AnchorChoice,
): { readonly ok: true } | { readonly ok: false; readonly reason: 'invalid_input' } {
  const links = records.listLinks(connectionId);
  const chosen = links.find(({ id }) => id === linkId);
  if (!chosen || !isContactRoleLink(chosen)) return { ok: false, reason: 'invalid_input' };
  const anchor = activityAnchorOf(links, chosen.clientId);
  records.putLink({
    ...chosen,
    id: anchor?.id ?? newId(),
    role: 'activity-anchor',
    createdAt: anchor?.createdAt ?? nowIso,
    updatedAt: nowIso,
  });
  return { ok: true };
}

export function activityAnchorOf(
  links: readonly ConnectorEntityLink[],
  clientId: string,
): ConnectorEntityLink | undefined {
  return links.find((link) => isActivityAnchorLink(link) && link.clientId === clientId);
}

function isActivityAnchorLink({ role }: ConnectorEntityLink): boolean {
  return role === 'activity-anchor';
}

function isContactRoleLink({ role }: ConnectorEntityLink): boolean {
  return role === 'contact';
}

/** Throws if the links of one connection contradict or repeat each other. */
export function assertLinkSet(links: readonly ConnectorEntityLink[]): void {
  if (links.filter(({ kind }) => kind === 'household').length > 1) {
    throw new Error('a client may have only one provider household identifier');
  }
  if (links.filter(isActivityAnchorLink).length > 1) {
    throw new Error('a client may have only one CRM activity anchor');
  }
  const entities = links.filter((link) => !isActivityAnchorLink(link));
  if (!areDistinct(entities.map(({ kind, providerId }) => `${kind} ${providerId}`))) {
    throw new Error('duplicate provider identifier for one entity');
  }
}

/** Returns the same text for links that say the same about a client. */
export function linkIdentityKey({ clientId, kind, role, providerId }: ConnectorEntityLink): string {
  return [clientId, kind, role, providerId].join(' ');
}
