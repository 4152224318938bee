export type Unsubscribe = () => void;

/** Registers a listener for one kind of event; what it returns removes that listener again. */
export type Listen<T> = (listener: (value: T) => void) => Unsubscribe;

/** One kind of event: the owner announces it, everybody else gets `listen`. */
export class Announcer<T> {
  readonly #listeners = new Set<(value: T) => void>();

  readonly listen: Listen<T> = (listener) => {
    // A wrapper of its own, so that a function registered twice is called and removed twice.
    const registered = (value: T) => listener(value);
    this.#listeners.add(registered);
    return () => this.#listeners.delete(registered);
  };

  announce(value: T): void {
    for (const listener of [...this.#listeners]) listener(value);
  }
}
