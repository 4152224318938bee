/*
 * Checks unknown input for capturing or updating a meeting decision, and builds a new object from
 * the members that pass, so unknown members are dropped. Both paths share one check of the status
 * and the texts, and a single invalid member makes the whole result null.
 */
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { cleanText, isRecordId, isRevision } from '../recordKinds.ts';
import { MAX_MEETING_DECISION_TEXT_CHARS } from '../recordLimits.ts';
import {
  cleanScenarioLabel,
  cleanSelection,
  type DecisionState,
  type DecisionSubject,
  hasReason,
  isMeetingDecisionStatus,
  isSelectedPlanText,
} from './meetingDecisionRules.ts';

/**
 * The subject's clientId and its hashes are not picked, so they have to come from somewhere other
 * than this input.
 */
export interface MeetingDecisionCaptureInput
  extends DecisionState,
    Pick<
      DecisionSubject,
      | 'baselineId'
      | 'proposalPlanId'
      | 'scenarioId'
      | 'scenarioLabel'
      | 'selection'
      | 'selectedPlanJson'
    > {}

export interface MeetingDecisionUpdateInput extends DecisionState {
  readonly expectedRevision: number;
}

/**
 * The revision of a decision is the number of its history entries, so it grows with each step that
 * is added.
 */
export interface MeetingDecisionPromoteInput {
  readonly expectedRevision: number;
  readonly baselineName: string;
}

export function cleanMeetingDecisionCapture(value: unknown): MeetingDecisionCaptureInput | null {
  if (!isPlainRecord(value)) return null;
  const { baselineId, proposalPlanId, scenarioId, selectedPlanJson } = value;
  if (!isRecordId(baselineId) || !isRecordId(proposalPlanId) || !isRecordId(scenarioId))
    return null;
  const state = cleanState(value);
  const scenarioLabel = cleanScenarioLabel(value['scenarioLabel']);
  const selection = cleanSelection(value['selection']);
  if (!state || scenarioLabel === null || !selection) return null;
  if (!isSelectedPlanText(selectedPlanJson)) return null;
  const subject = { baselineId, proposalPlanId, scenarioId, scenarioLabel, selection };
  return { ...subject, selectedPlanJson, ...state };
}

export function cleanMeetingDecisionUpdate(value: unknown): MeetingDecisionUpdateInput | null {
  if (!isPlainRecord(value) || !isRevision(value['expectedRevision'])) return null;
  const state = cleanState(value);
  // A null state is passed on as the result.
  return state && { expectedRevision: value['expectedRevision'], ...state };
}

function cleanState(value: Readonly<Record<string, unknown>>): DecisionState | null {
  const { status } = value;
  const rationale = cleanText(value['rationale'], MAX_MEETING_DECISION_TEXT_CHARS);
  const advisorAnnotation = cleanText(value['advisorAnnotation'], MAX_MEETING_DECISION_TEXT_CHARS);
  const nextAction = cleanText(value['nextAction'], MAX_MEETING_DECISION_TEXT_CHARS);
  // Compared with null rather than tested for truth, so that an empty text is not refused here.
  if (rationale === null || advisorAnnotation === null || nextAction === null) return null;
  // The reason is judged by the cleaned rationale. With an empty one, 'proposed' passes and
  // 'accepted' gives null.
  if (!isMeetingDecisionStatus(status) || !hasReason(status, rationale)) return null;
  return { status, rationale, advisorAnnotation, nextAction };
}
