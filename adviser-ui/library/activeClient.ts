import { clientLibrary } from './clientLibrary.ts';

let activeClientId: string | null = null;

/** Sets the household that is open in this window. `insertionClientId` returns it for new plans. */
export function setActiveLibraryClient(clientId: string | null): void {
  activeClientId = clientId;
}

/**
 * The household that `setActiveLibraryClient` or `activeLibraryClient` set last. Null if there is
 * none.
 */
export function lastActiveClient(): string | null {
  return activeClientId;
}

/**
 * The household that was set last, otherwise the first one that is not archived. Null if there is
 * neither.
 */
export async function activeLibraryClient(): Promise<string | null> {
  if (activeClientId === null) {
    const clients = await clientLibrary().listClients();
    activeClientId ??= clients.find(({ archived }) => !archived)?.id ?? null;
  }
  return activeClientId;
}

/** The household of `activeLibraryClient`, for a new plan. If there is none, creates "My plans". */
export async function insertionClientId(): Promise<string> {
  const active = await activeLibraryClient();
  if (active !== null) return active;
  const own = await ownPlansClientId();
  setActiveLibraryClient(own);
  return own;
}

/**
 * The household "My plans", for plans that belong to no other one. Created if it is missing or
 * archived.
 */
export async function ownPlansClientId(): Promise<string> {
  const clients = await clientLibrary().listClients();
  const own = clients.find(({ name, archived }) => name === OWN_PLANS && !archived);
  if (own) return own.id;
  const created = await clientLibrary().createClient({ name: OWN_PLANS });
  if (!created.ok) throw new Error(`library unavailable (${created.reason})`);
  return created.value.id;
}

const OWN_PLANS = 'My plans';
