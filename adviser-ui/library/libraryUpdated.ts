import { useEffect, useEffectEvent } from 'react';

interface LibraryUpdate {
  /** Whom screens should show now. */
  readonly selectClientId?: string;
}

export const LIBRARY_UPDATED_EVENT = 'corvanta:library-updated';

/** Tells all screens that the library was changed by something that none of them did. */
export function dispatchLibraryUpdated(update: LibraryUpdate = {}): void {
  dispatchEvent(new CustomEvent(LIBRARY_UPDATED_EVENT, { detail: update }));
}

export function useLibraryUpdated(onUpdated: (update: LibraryUpdate) => void): void {
  const hear = useEffectEvent((event: Event) =>
    onUpdated((event as CustomEvent<LibraryUpdate>).detail),
  );
  useEffect(() => {
    addEventListener(LIBRARY_UPDATED_EVENT, hear);
    return () => removeEventListener(LIBRARY_UPDATED_EVENT, hear);
  }, []);
}
