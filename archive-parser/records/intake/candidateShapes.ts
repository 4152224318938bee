import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { INTAKE_DECISION_STATES } from '#engine/imports/importReview.ts';
import type { IntakeCandidate, IntakeRefreshPart } from './intakeSessionBody.ts';

/** Whether a stored candidate can be shown and decided. */
export function isIntakeCandidateShape(value: unknown): value is IntakeCandidate {
  if (!isPlainRecord(value)) return false;
  const { locator, decision, firmDefault, refresh } = value;
  return (
    ['id', 'target', 'label', 'detail', 'confidence'].every((name) => isText(value[name])) &&
    isPlainRecord(locator) &&
    isText(locator['kind']) &&
    isDecisionShape(decision) &&
    (firmDefault === undefined || (isPlainRecord(firmDefault) && isText(firmDefault['value']))) &&
    (refresh === undefined || isIntakeRefreshBindingShape(refresh))
  );
}

function isDecisionShape(value: unknown): boolean {
  if (!isPlainRecord(value)) return false;
  const { state, overrideValue, decidedAtIso, note } = value;
  return (
    (INTAKE_DECISION_STATES as readonly unknown[]).includes(state) &&
    (state !== 'overridden' || isText(overrideValue)) &&
    isTextOrAbsent(decidedAtIso) &&
    isTextOrAbsent(note)
  );
}

export function isIntakeRefreshBindingShape(value: unknown): value is IntakeRefreshPart {
  if (!isPlainRecord(value)) return false;
  const { sourceIndex, sourcePath, field, proposedValue, selectedTargetPath, targetOptions } =
    value;
  return (
    Number.isInteger(sourceIndex) &&
    isText(sourcePath) &&
    isText(field) &&
    Number.isFinite(proposedValue) &&
    isTextOrAbsent(selectedTargetPath) &&
    Array.isArray(targetOptions) &&
    targetOptions.every(isTargetOption)
  );
}

const isTargetOption = (value: unknown) =>
  isPlainRecord(value) && isText(value['path']) && Number.isFinite(value['currentValue']);

const isText = (value: unknown) => typeof value === 'string';
const isTextOrAbsent = (value: unknown) => value === undefined || isText(value);
