/**
 * Returns a function that opens a database in the window's storage. All callers share one
 * connection. If it could not be opened, the next call tries again.
 */
export function windowDatabase(
  name: string,
  version: number,
  upgrade: (database: IDBDatabase, transaction: IDBTransaction | null) => void,
): () => Promise<IDBDatabase> {
  let connection: Promise<IDBDatabase> | null = null;
  const forget = () => {
    connection = null;
  };

  async function open(): Promise<IDBDatabase> {
    const request = indexedDB.open(name, version);
    request.onupgradeneeded = () => upgrade(request.result, request.transaction);
    const database = await answerOf(request);
    // Otherwise the browser may delete the data when the disk is full.
    navigator.storage.persist();
    database.onclose = forget;
    // Otherwise a request to delete or upgrade the database would wait until this window closes.
    database.onversionchange = () => {
      database.close();
      forget();
    };
    return database;
  }

  return () => {
    if (connection === null) {
      const opening = open();
      connection = opening;
      opening.catch(() => {
        if (connection === opening) forget();
      });
    }
    return connection;
  };
}

export function answerOf<Answer>(request: IDBRequest<Answer>): Promise<Answer> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
