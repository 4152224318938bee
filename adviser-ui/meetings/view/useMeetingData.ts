import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate } from 'react-router';
import type { MeetingDecisionSummary } from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { type MeetingRead, readMeeting } from './readMeeting.ts';
import { CURRENT_CARD_ID } from './scenarioCards.ts';

interface Reading {
  readonly planId: string;
  /** The baseline id from the address. `read` may contain another baseline. */
  readonly baselineId: string | null;
  readonly read: Awaited<ReturnType<typeof readMeeting>>;
}

/**
 * Reads the plan and baseline in the address, with the other records of their household. While it
 * reads, `read` still holds the previous records.
 */
export function useMeetingData(library: LibraryApi, planId: string, baselineId: string | null) {
  const [reading, setReading] = useState<Reading | null>(null);
  const navigate = useNavigate();
  const isCurrent = reading !== null && isReadingOf(reading, planId, baselineId);

  const take = useEffectEvent((read: Reading['read']) => {
    setReading({ planId, baselineId, read });
    if (read.ok && read.data.baselineSummary.id !== baselineId) {
      navigate(meetingAddress(planId, read.data.baselineSummary.id), { replace: true });
    }
  });
  useEffect(() => {
    if (isCurrent) return;
    let isWanted = true;
    readMeeting(library, planId, baselineId).then((read) => {
      if (isWanted) take(read);
    });
    return () => {
      isWanted = false;
    };
  }, [library, planId, baselineId, isCurrent]);

  const change = (changeOf: (read: MeetingRead) => Partial<MeetingRead>) =>
    setReading(
      (last) =>
        last && {
          ...last,
          read: last.read.ok ? { ...last.read, ...changeOf(last.read) } : last.read,
        },
    );
  return {
    isLoading: !isCurrent,
    read: reading?.read ?? null,
    setDecisions: (
      next: (decisions: readonly MeetingDecisionSummary[]) => readonly MeetingDecisionSummary[],
    ) => change(({ decisions }) => ({ decisions: next(decisions) })),
    /** Adds a baseline that was created during the meeting to those that can be chosen. */
    addBaseline: (baseline: BaselineSummary) =>
      change(({ data }) => {
        const others = data.baselineOptions.filter(({ id }) => id !== baseline.id);
        return { data: { ...data, baselineOptions: [baseline, ...others] } };
      }),
  };
}

/** The address of a meeting about this baseline, with the unchanged proposal chosen. */
const meetingAddress = (planId: string, baselineId: string): string =>
  `/meeting/${planId}/view?${new URLSearchParams({ baseline: baselineId, scenario: CURRENT_CARD_ID })}`;

/**
 * Whether `read` still fits the address. The address must name the same plan, and the same baseline
 * as before or the one that was read instead.
 */
function isReadingOf({ read, ...asked }: Reading, planId: string, baselineId: string | null) {
  if (asked.planId !== planId) return false;
  return (
    asked.baselineId === baselineId || (read.ok && read.data.baselineSummary.id === baselineId)
  );
}
