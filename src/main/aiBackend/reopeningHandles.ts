interface Opening {
  logError(error: unknown): void;
}

interface LazyHandle<Value> {
  /** Returns the value and opens it first if necessary. Null if it cannot be opened. */
  get(): Value | null;
  /** Closes the value. The next `get` tries to open it again, even after a permanent failure. */
  close(): void;
}

/**
 * Opens a value when it is first needed. After a failure the next `get` tries again, unless the
 * failure is permanent.
 */
export function createLazyHandle<Value extends { close(): void }>({
  open,
  logError,
  isPermanent = () => false,
}: Opening & { open(): Value; isPermanent?(error: unknown): boolean }): LazyHandle<Value> {
  const failures = failuresOnce(logError);
  let value: Value | null = null;
  let isGivenUp = false;
  return {
    get() {
      if (value || isGivenUp) return value;
      try {
        value = open();
      } catch (error) {
        isGivenUp = isPermanent(error);
        failures.log(error);
      }
      return value;
    },
    close() {
      try {
        value?.close();
      } catch {
        // A failure to close loses no data.
      }
      value = null;
      isGivenUp = false;
      failures.forget();
    },
  };
}

interface PreparedHandle<Value> {
  /** Opens the value, and waits if it is already being opened. Never fails. */
  prepare(): Promise<void>;
  get(): Value | null;
  /** Disposes of the value, even of one that is still being opened. */
  reset(): void;
}

/**
 * Like `createLazyHandle`, but for a value that takes a while to open. `get` returns null until
 * `prepare` has opened it.
 */
export function createPreparedHandle<Value>({
  open,
  logError,
  dispose,
}: Opening & {
  open(): Promise<Value>;
  dispose(value: Value): void;
}): PreparedHandle<Value> {
  const failures = failuresOnce(logError);
  let value: Value | null = null;
  let opening: Promise<void> | null = null;

  function start(): Promise<void> {
    const isCurrent = () => opening === started;
    const started: Promise<void> = open().then(
      (opened) => {
        if (!isCurrent()) return dispose(opened);
        value = opened;
        opening = null;
      },
      (error: unknown) => {
        if (!isCurrent()) return;
        opening = null;
        failures.log(error);
      },
    );
    return started;
  }

  return {
    async prepare() {
      if (value !== null) return;
      opening ??= start();
      await opening;
    },
    get: () => value,
    reset() {
      if (value !== null) dispose(value);
      value = null;
      opening = null;
      failures.forget();
    },
  };
}

/**
 * Logs the same failure only once until `forget` is called, because a library that stays broken is
 * asked for again and again.
 */
export function failuresOnce(logError: (error: unknown) => void) {
  const logged = new Set<string>();
  return {
    log(error: unknown): void {
      const signature = failureSignature(error);
      if (logged.has(signature)) return;
      logged.add(signature);
      logError(error);
    },
    forget: () => logged.clear(),
  };
}

function failureSignature(error: unknown): string {
  if (!(error instanceof Error)) return `${typeof error}:${error}`;
  const code = 'code' in error ? error.code : '';
  return `${error.constructor.name}:${code}:${error.message}`;
}
