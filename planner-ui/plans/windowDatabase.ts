/**
 * The way to a database that the window keeps. All who ask share one connection; one that failed to
 * open is tried again by the next.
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
    // Else the browser may clear it away when the disk runs full.
    navigator.storage.persist();
    database.onclose = forget;
    // Whoever deletes or upgrades the database would wait for this window for ever.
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
