/** The desktop reports only whether anybody touched the machine within this time. */
const PRESENCE_MS = 60_000;

/**
 * `look` is called every few seconds. After a longer pause than this between two calls, the machine
 * counts as having slept.
 */
const LONGEST_SILENCE_MS = 30_000;

/**
 * Measures how long nobody has touched the machine, from the desktop's reports and from input that
 * the program's windows report. Until the desktop has reported an absence, only that input counts,
 * because some desktops always report somebody as present.
 */
export class IdleTime {
  #lastInput = Date.now();
  #lastLook = Date.now();
  #wokeAt = 0;
  #isPresent = false;
  /**
   * Whether the desktop can detect an absence: it has reported one, and its reports have not
   * stopped since.
   */
  #canTell = false;

  /** Seconds since the last known input, or since the start if there was none. */
  get seconds(): number {
    return (Date.now() - this.#lastInput) / 1000;
  }

  /**
   * Must be called every few seconds. Returns whether the machine seems to have slept since the
   * last call.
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

  /**
   * Takes over the desktop's report, except within a minute of waking, because the report then also
   * covers time before the sleep.
   */
  #believe(lastInput: number): void {
    if (Date.now() - PRESENCE_MS >= this.#wokeAt) this.#lastInput = lastInput;
  }
}
