/** The desktop says whether anybody touched the machine within this time, and no more than that. */
const PRESENCE_MS = 60_000;

/** Whoever looks every few seconds and did not for this long was asleep, and the machine too. */
const LONGEST_SILENCE_MS = 30_000;

/**
 * How long nobody has touched the machine. A desktop that cannot tell looks like one at which
 * somebody always is, and one that has slept may count from zero again. Neither is believed: where
 * there is doubt, only the use of the program's own windows counts.
 */
export class IdleTime {
  #lastInput = Date.now();
  #lastLook = Date.now();
  #wokeAt = 0;
  #isPresent = false;
  /** Known once the desktop has told of an absence. */
  #canTell = false;

  /** As of the last look. */
  get seconds(): number {
    return (Date.now() - this.#lastInput) / 1000;
  }

  /** To be called every few seconds. Answers whether the machine has slept since the last time. */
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

  /** What is told within a minute of waking also speaks of the time before the sleep. */
  #believe(lastInput: number): void {
    if (Date.now() - PRESENCE_MS >= this.#wokeAt) this.#lastInput = lastInput;
  }
}
