import { useEffect, useEffectEvent, useState } from 'react';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';

/** The clients of the library. Null until they have been read, and empty if that fails. */
export function useClients(
  { listClients }: Pick<DesktopApi['library'], 'listClients'>,
  tell: (notice: string) => void,
): readonly LibraryClient[] | null {
  const [clients, setClients] = useState<readonly LibraryClient[] | null>(null);
  const read = useEffectEvent(() =>
    listClients().then(setClients, () => {
      setClients([]);
      tell('Your client list could not be read. Reopen the library and try again.');
    }),
  );
  useEffect(() => {
    read();
  }, []);
  return clients;
}

/** The name of a client, or "Unknown client". Empty until the clients have been read. */
export function clientNameOf(clients: readonly LibraryClient[] | null, clientId: string): string {
  if (!clients) return '';
  return clients.find(({ id }) => id === clientId)?.name ?? 'Unknown client';
}
