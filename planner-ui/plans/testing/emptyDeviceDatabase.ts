import { db } from '../deviceDatabase.ts';

/** For a test that begins on a device without plans. */
export async function emptyDeviceDatabase(): Promise<void> {
  const database = await db();
  const names = [...database.objectStoreNames];
  const transaction = database.transaction(names, 'readwrite');
  for (const name of names) transaction.objectStore(name).clear();
}
