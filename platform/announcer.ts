export type Unsubscribe = () => void;

/** Registers a listener for one kind of event. The returned function removes that listener. */
export type Listen<T> = (listener: (value: T) => void) => Unsubscribe;

/** An event that its owner can also announce. The program sees only the `Listen`. */
export type Announcer<T> = Listen<T> & { announce(value: T): void };

export function createAnnouncer<T>(): Announcer<T> {
  const listeners = new Set<(value: T) => void>();
  const listen: Listen<T> = (listener) => {
    // Wraps the listener, so that one registered twice is called twice and removed one by one.
    const registered = (value: T) => listener(value);
    listeners.add(registered);
    return () => listeners.delete(registered);
  };
  const announce = (value: T) => {
    for (const listener of [...listeners]) listener(value);
  };
  return Object.assign(listen, { announce });
}
