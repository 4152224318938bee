import { useEffect, useEffectEvent } from 'react';

interface LibraryUpdate {
  /** The client that the library's screen should open. */
  readonly selectClientId?: string;
}

export const LIBRARY_UPDATED_EVENT = 'corvanta:library-updated';

/**
 * Tells the screens that use `useLibraryUpdated` that something other than themselves has changed
 * the library.
 */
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
