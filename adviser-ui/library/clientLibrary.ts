import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';

/** The window's way to the client library. Whatever needs one is shown only where there is one. */
export function clientLibrary(): LibraryApi {
  const library = window.desktop?.library;
  if (!library) throw new Error('A plain browser has no client library');
  return library;
}

/** Also where it is closed: plans never go elsewhere for that. The answer holds until the next start. */
export async function hasClientLibrary(): Promise<boolean> {
  if (!window.desktop) return false;
  const status = await clientLibrary().getOpenStatus();
  return status.ok || status.reason !== 'no_key_store';
}
