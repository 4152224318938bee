import { db } from '../deviceDatabase.ts';

/** Empties the database of plans in the window's storage. Copies of plans stay. */
export async function emptyDeviceDatabase(): Promise<void> {
  const database = await db();
  const names = [...database.objectStoreNames];
  const transaction = database.transaction(names, 'readwrite');
  for (const name of names) transaction.objectStore(name).clear();
}
