import { useEffect, useMemo, useState } from 'react';
import type { CalculationPhase } from './calculationPhase.ts';
import {
  knownFigures,
  type MeetingFigures,
  type MeetingPhase,
  type MeetingRunners,
  PHASES,
  type PhaseEnd,
  workOutFigures,
} from './meetingFigures.ts';
import type { MeetingSelection } from './meetingSelection.ts';
import { createMeetingCalculationCache } from './resultCache.ts';

export type MeetingPhases = {
  readonly [Phase in MeetingPhase]: CalculationPhase<MeetingFigures[Phase]>;
};

/** The progress of the chosen card's calculations. */
interface Run {
  readonly selection: MeetingSelection | null;
  readonly ends: Readonly<Partial<Record<MeetingPhase, PhaseEnd>>>;
  readonly completedPaths: number;
}

/**
 * Calculates the figures of the chosen card. Figures that are in the cache are there at once. When
 * all figures of the card are complete, those of the other cards are calculated in advance.
 */
export function useMeetingFigures(
  selection: MeetingSelection | null,
  all: readonly MeetingSelection[],
  runners: MeetingRunners,
) {
  const [cache] = useState(createMeetingCalculationCache);
  const [run, setRun] = useState<Run>(() => beginningOf(selection));
  if (run.selection !== selection) setRun(beginningOf(selection));
  const { ends, completedPaths } = run;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each finished phase has added figures to the cache
  const known = useMemo(
    () => (selection ? knownFigures(selection, cache) : {}),
    [selection, cache, ends],
  );
  const isComplete = PHASES.every((phase) => known[phase]);

  useEffect(() => {
    if (!selection) return;
    const left = new AbortController();
    const change = (changeOf: (run: Run) => Partial<Run>) =>
      setRun((last) =>
        left.signal.aborted || last.selection !== selection ? last : { ...last, ...changeOf(last) },
      );
    workOutFigures(selection, cache, runners, {
      signal: left.signal,
      onProgress: (completed) =>
        change((last) => ({ completedPaths: Math.max(last.completedPaths, completed) })),
      onEnd: (phase, end) => change((last) => ({ ends: { ...last.ends, [phase]: end } })),
    });
    return () => left.abort();
  }, [selection, cache, runners]);

  useEffect(() => {
    if (!isComplete) return;
    const chosen = new AbortController();
    const { signal } = chosen;
    const workAhead = async () => {
      for (const other of all) {
        if (signal.aborted) return;
        await workOutFigures(other, cache, runners, { signal });
      }
    };
    workAhead();
    return () => chosen.abort();
  }, [isComplete, all, cache, runners]);

  const phases = useMemo(
    (): MeetingPhases => ({
      comparison: phaseOf(selection, known.comparison, ends.comparison),
      capacity: phaseOf(selection, known.capacity, ends.capacity),
      risk: phaseOf(selection, known.risk, ends.risk),
    }),
    [selection, known, ends],
  );
  return { phases, completedPaths };
}

const beginningOf = (selection: MeetingSelection | null): Run => ({
  selection,
  ends: {},
  completedPaths: 0,
});

function phaseOf<Value>(
  selection: MeetingSelection | null,
  value: Value | undefined,
  end: PhaseEnd | undefined,
): CalculationPhase<Value> {
  const nothing = { value: null, error: null, elapsedMs: 0, source: null };
  if (!selection) return { ...nothing, status: 'idle' };
  if (value !== undefined) {
    const source = end ? 'computed' : 'cache';
    return { ...nothing, status: 'current', value, elapsedMs: end?.elapsedMs ?? 0, source };
  }
  return end
    ? { ...nothing, status: 'error', error: end.error }
    : { ...nothing, status: 'running' };
}
