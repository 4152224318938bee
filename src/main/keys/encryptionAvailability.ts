import type { ProbeAnswer } from './osKeyProbe.ts';

/**
 * Limits the wait for the key store: a locked keyring answers only once the user has typed its
 * password.
 */
export const OS_KEY_PROBE_TIMEOUT_MS = 5_000;
export const OS_KEY_REPROBE_MIN_INTERVAL_MS = 10_000;

export type ProbeOutcome =
  'available' | 'unavailable' | 'timed-out' | 'rejected' | Exclude<ProbeAnswer, boolean>;

export interface RecordedOutcome {
  /** `late`: the key store answered after its probe had timed out. */
  readonly phase: 'startup' | 'reprobe' | 'late';
  readonly outcome: ProbeOutcome;
}

type Probe = () => Promise<ProbeAnswer>;
type Availability =
  { readonly status: 'unresolved' } | { readonly status: 'resolved'; readonly available: boolean };

interface AvailabilityOptions {
  readonly timeoutMs?: number;
  readonly now?: () => number;
  readonly onRecorded?: (recorded: RecordedOutcome) => void;
}

/** Remembers whether the newest probe found the key store available. */
export function createAsyncEncryptionAvailability({
  timeoutMs = OS_KEY_PROBE_TIMEOUT_MS,
  now = () => performance.now(),
  onRecorded,
}: AvailabilityOptions = {}) {
  let availability: Availability = { status: 'unresolved' };
  let newestProbe = 0;
  let newestAnswer: Promise<void> = Promise.resolve();
  let inFlight: Promise<ProbeOutcome> | null = null;
  let lastFinishedAt = Number.NEGATIVE_INFINITY;

  const snapshot = () => availability;
  const current = () => availability.status === 'resolved' && availability.available;

  /**
   * Returns whether the newest probe found the key store available. After a negative answer, it
   * probes again, but not within `OS_KEY_REPROBE_MIN_INTERVAL_MS`.
   */
  async function ensure(probe: Probe): Promise<boolean> {
    if (current()) return true;
    if (inFlight) await inFlight;
    else if (availability.status === 'unresolved') await resolve(probe);
    else if (now() - lastFinishedAt >= OS_KEY_REPROBE_MIN_INTERVAL_MS)
      await resolve(probe, 'reprobe');
    return current();
  }

  async function resolve(
    probe: Probe,
    phase: RecordedOutcome['phase'] = 'startup',
  ): Promise<ProbeOutcome> {
    const attempt = firstOutcome(probe, phase);
    inFlight = attempt;
    const outcome = await attempt;
    lastFinishedAt = now();
    if (inFlight === attempt) inFlight = null;
    return outcome;
  }

  function firstOutcome(probe: Probe, phase: RecordedOutcome['phase']): Promise<ProbeOutcome> {
    newestProbe += 1;
    const number = newestProbe;
    const first = Promise.withResolvers<ProbeOutcome>();
    let isLate = false;
    const timer = setTimeout(() => {
      isLate = true;
      record(number, { phase, outcome: 'timed-out' });
      first.resolve('timed-out');
    }, timeoutMs);
    newestAnswer = outcomeOf(probe).then((outcome) => {
      clearTimeout(timer);
      record(number, { phase: isLate ? 'late' : phase, outcome });
      first.resolve(outcome);
    });
    return first.promise;
  }

  function record(probe: number, recorded: RecordedOutcome): void {
    // The answer of an older probe says nothing about the machine as it is now.
    if (probe !== newestProbe) return;
    availability = { status: 'resolved', available: recorded.outcome === 'available' };
    try {
      onRecorded?.(recorded);
    } catch {
      // A failing listener does not change what the probe has found.
    }
  }

  /** Waits until the key store has answered the newest probe, even if that has timed out. */
  async function whenAnswered(): Promise<void> {
    let answer: Promise<void>;
    do {
      answer = newestAnswer;
      await answer;
    } while (answer !== newestAnswer);
  }

  return { ensure, resolve, current, snapshot, whenAnswered };
}

async function outcomeOf(probe: Probe): Promise<ProbeOutcome> {
  try {
    const answer = await probe();
    if (typeof answer === 'string') return answer;
    return answer ? 'available' : 'unavailable';
  } catch {
    return 'rejected';
  }
}
