interface Opening {
  logError(error: unknown): void;
}

interface LazyHandle<Value> {
  /** Opens it first where that is to be done. Null where it does not open. */
  get(): Value | null;
  /** The next look opens it anew, also after a failure that was for good. */
  close(): void;
}

/** Opens something when it is first needed. What failed is tried again, unless that is for good. */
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
        // Nothing that was read is lost with it.
      }
      value = null;
      isGivenUp = false;
      failures.forget();
    },
  };
}

interface PreparedHandle<Value> {
  /** Never fails. Whoever comes while it is being opened waits for that. */
  prepare(): Promise<void>;
  get(): Value | null;
  /** Disposes of it, and of what is only now being opened. */
  reset(): void;
}

/** The same for what takes a while to open. */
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

/** Logs each failure once, since a library that stays broken is asked for again and again. */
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
