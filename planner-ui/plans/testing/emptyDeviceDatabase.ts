import { db } from '../deviceDatabase.ts';

/** Deletes all plans on the device, for tests that begin without any. */
export async function emptyDeviceDatabase(): Promise<void> {
  const database = await db();
  const names = [...database.objectStoreNames];
  const transaction = database.transaction(names, 'readwrite');
  for (const name of names) transaction.objectStore(name).clear();
}
