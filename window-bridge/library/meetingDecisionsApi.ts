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

/** What households and their advisers have settled in meetings. */
export const meetingDecisionChannels = {
  /** Of one client, or of all. */
  listMeetingDecisions: libraryRead(
    'desktop:library:list-meeting-decisions',
    optionalClientId,
  ).answers<readonly MeetingDecisionSummary[]>(),
  loadMeetingDecision: libraryRead(
    'desktop:library:load-meeting-decision',
    id,
  ).answers<MeetingDecisionRecord>(),
  /** Whole, for a backup. Unreadable ones are missing. */
  exportMeetingDecisions: libraryRead(
    'desktop:library:export-meeting-decisions',
    optionalClientId,
  ).answers<readonly MeetingDecisionRecord[]>(),

  /** "conflict" where the proposal does not give the selected plan, and where it was decided already. */
  captureMeetingDecision: libraryWrite(
    'desktop:library:capture-meeting-decision',
    recordInput<MeetingDecisionCaptureInput>(),
  ).answers<MeetingDecisionRecord>(),
  updateMeetingDecision: libraryWrite(
    'desktop:library:update-meeting-decision',
    id,
    recordInput<MeetingDecisionUpdateInput>(),
  ).answers<MeetingDecisionRecord>(),
  /** Locks the plan of an accepted decision as a baseline, once. */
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
