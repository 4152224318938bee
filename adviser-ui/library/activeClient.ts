import { clientLibrary } from './clientLibrary.ts';

let activeClientId: string | null = null;

/**
 * Sets the household that is open in this window. New plans are stored in it, except for copies of
 * examples.
 */
export function setActiveLibraryClient(clientId: string | null): void {
  activeClientId = clientId;
}

/** The household that was open last in this window. Null if there is none. */
export function lastActiveClient(): string | null {
  return activeClientId;
}

/**
 * The household that was open last, otherwise the first one that is not archived. Null if the
 * library has none.
 */
export async function activeLibraryClient(): Promise<string | null> {
  if (activeClientId === null) {
    const clients = await clientLibrary().listClients();
    activeClientId ??= clients.find(({ archived }) => !archived)?.id ?? null;
  }
  return activeClientId;
}

/** The household of a plan that is stored without naming one. */
export async function insertionClientId(): Promise<string> {
  const active = await activeLibraryClient();
  if (active !== null) return active;
  const own = await ownPlansClientId();
  setActiveLibraryClient(own);
  return own;
}

/** The household for plans that concern no client. It is created if it is missing. */
export async function ownPlansClientId(): Promise<string> {
  const clients = await clientLibrary().listClients();
  const own = clients.find(({ name, archived }) => name === OWN_PLANS && !archived);
  if (own) return own.id;
  const created = await clientLibrary().createClient({ name: OWN_PLANS });
  if (!created.ok) throw new Error(`library unavailable (${created.reason})`);
  return created.value.id;
}

const OWN_PLANS = 'My plans';
