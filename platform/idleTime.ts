/** The desktop reports only whether anybody touched the machine within this time. */
const PRESENCE_MS = 60_000;

/**
 * `look` is called every few seconds. A longer pause than this between two calls means that the
 * machine was asleep.
 */
const LONGEST_SILENCE_MS = 30_000;

/**
 * Measures how long nobody has touched the machine. Two reports of the desktop are not trusted: one
 * that cannot detect an absence always reports somebody as present, and one that has slept may
 * start to count from zero. In both cases only input in the program's own windows counts.
 */
export class IdleTime {
  #lastInput = Date.now();
  #lastLook = Date.now();
  #wokeAt = 0;
  #isPresent = false;
  /** True once the desktop has reported an absence. */
  #canTell = false;

  /** Seconds since the last input, as far as the last call of `look` could tell. */
  get seconds(): number {
    return (Date.now() - this.#lastInput) / 1000;
  }

  /**
   * Must be called every few seconds. Returns whether the machine has slept since the last call.
   */
  look(): boolean {
    const now = Date.now();
    const hasSlept = now - this.#lastLook > LONGEST_SILENCE_MS;
    if (hasSlept) this.#wokeAt = now;
    this.#lastLook = now;
    // The clock may have been set back.
    this.#lastInput = Math.min(this.#lastInput, now);
    if (this.#isPresent && this.#canTell) this.#believe(now);
    return hasSlept;
  }

  windowWasUsed(): void {
    this.#lastInput = Date.now();
  }

  desktopTold(isPresent: boolean): void {
    this.#isPresent = isPresent;
    if (isPresent) return;
    this.#canTell = true;
    this.#believe(Date.now() - PRESENCE_MS);
  }

  desktopFellSilent(): void {
    this.#canTell = false;
  }

  /** Ignores reports within a minute of waking, because they also cover time before the sleep. */
  #believe(lastInput: number): void {
    if (Date.now() - PRESENCE_MS >= this.#wokeAt) this.#lastInput = lastInput;
  }
}
