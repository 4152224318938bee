import { useEffect, useEffectEvent, useState } from 'react';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { ConnectorCatalogView, IntegrationsApi } from '#window-bridge/integrationsApi.ts';

interface Catalog {
  /** Null until it has been read. */
  readonly catalog: ConnectorCatalogView | null;
  readonly isUnreadable: boolean;
  /** Reads the catalog again. If that fails, the previous catalog stays. */
  readonly reload: () => Promise<void>;
}

/** Reads all connectors, with their connections and the state of each. */
export function useCatalog({ getCatalog }: Pick<IntegrationsApi, 'getCatalog'>): Catalog {
  const [catalog, setCatalog] = useState<ConnectorCatalogView | null>(null);
  const [isUnreadable, setUnreadable] = useState(false);
  const { begin } = useLatestRequest();

  const reload = async () => {
    const isWanted = begin();
    const read = await getCatalog().catch(() => null);
    if (!isWanted()) return;
    setUnreadable(read === null);
    if (read) setCatalog(read);
  };
  const readFirst = useEffectEvent(reload);
  useEffect(() => {
    readFirst();
  }, []);
  return { catalog, isUnreadable, reload };
}
