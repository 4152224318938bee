import { z } from 'zod';
import type { ImportCounts } from '#archive-parser/records/answers.ts';
import type {
  MeetingDecisionCaptureInput,
  MeetingDecisionPromoteInput,
  MeetingDecisionUpdateInput,
} from '#archive-parser/records/meetings/meetingDecisionInputs.ts';
import type {
  MeetingDecisionRecord,
  MeetingDecisionSummary,
} from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import { isRecordId } from '#archive-parser/records/recordKinds.ts';
import { MAX_MEETING_DECISION_IMPORT_CHARS } from '#archive-parser/records/recordLimits.ts';
import {
  backupEntries,
  libraryRead,
  libraryWrite,
  recordInput,
  restoredClientIds,
} from './libraryMethod.ts';

const id = z.string();
const optionalClientId = z.custom<string>(isRecordId).optional();

/** Decisions that households and their advisers made in meetings. */
export const meetingDecisionChannels = {
  /** Without an id, lists the decisions of all clients. */
  listMeetingDecisions: libraryRead(
    'desktop:library:list-meeting-decisions',
    optionalClientId,
  ).answers<readonly MeetingDecisionSummary[]>(),
  loadMeetingDecision: libraryRead(
    'desktop:library:load-meeting-decision',
    id,
  ).answers<MeetingDecisionRecord>(),
  /** Returns the full records for a backup, without unreadable ones. */
  exportMeetingDecisions: libraryRead(
    'desktop:library:export-meeting-decisions',
    optionalClientId,
  ).answers<readonly MeetingDecisionRecord[]>(),

  /**
   * Returns "conflict" if the selected changes do not turn the proposal into the selected plan, or
   * if there is already a decision on the same selection.
   */
  captureMeetingDecision: libraryWrite(
    'desktop:library:capture-meeting-decision',
    recordInput<MeetingDecisionCaptureInput>(),
  ).answers<MeetingDecisionRecord>(),
  updateMeetingDecision: libraryWrite(
    'desktop:library:update-meeting-decision',
    id,
    recordInput<MeetingDecisionUpdateInput>(),
  ).answers<MeetingDecisionRecord>(),
  /** Stores the plan of an accepted decision as a baseline. This is possible only once. */
  promoteMeetingDecision: libraryWrite(
    'desktop:library:promote-meeting-decision',
    id,
    recordInput<MeetingDecisionPromoteInput>(),
  ).answers<{ readonly decision: MeetingDecisionRecord; readonly baseline: BaselineSummary }>(),
  importMeetingDecisions: libraryWrite(
    'desktop:library:import-meeting-decisions',
    backupEntries(MAX_MEETING_DECISION_IMPORT_CHARS),
    restoredClientIds,
  ).answers<ImportCounts>(),
};
