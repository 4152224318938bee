export type Unsubscribe = () => void;

/** Registers a listener for one kind of event; what it returns removes that listener again. */
export type Listen<T> = (listener: (value: T) => void) => Unsubscribe;

/**
 * The owner's side of an event, which can also announce it. Interfaces expose only the `Listen` to
 * everybody else.
 */
export type Announcer<T> = Listen<T> & { announce(value: T): void };

export function createAnnouncer<T>(): Announcer<T> {
  const listeners = new Set<(value: T) => void>();
  const listen: Listen<T> = (listener) => {
    // A wrapper of its own, so that a function registered twice is called and removed twice.
    const registered = (value: T) => listener(value);
    listeners.add(registered);
    return () => listeners.delete(registered);
  };
  const announce = (value: T) => {
    for (const listener of [...listeners]) listener(value);
  };
  return Object.assign(listen, { announce });
}
