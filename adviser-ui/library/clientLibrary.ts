import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';

/**
 * The window's access to the client library. Throws if the window has no `desktop` object, as in a
 * plain browser. Such a window must not show anything that needs the library.
 */
export function clientLibrary(): LibraryApi {
  const library = window.desktop?.library;
  if (!library) throw new Error('A plain browser has no client library');
  return library;
}

/**
 * Whether plans are stored in a client library. True also if there is one that cannot be opened,
 * because plans are never stored elsewhere then. The answer stays the same until the program
 * restarts.
 */
export async function hasClientLibrary(): Promise<boolean> {
  if (!window.desktop) return false;
  const status = await clientLibrary().getOpenStatus();
  return status.ok || status.reason !== 'no_key_store';
}
