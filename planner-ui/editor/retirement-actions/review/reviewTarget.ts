import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import {
  type Plan,
  persistedRetirementActionRequestSchema,
  type RetirementActionRequest,
} from '#engine/model/plan.ts';
import { type ReviewIssue, reviewIssue } from './reviewIssue.ts';

/** An action that is to be replaced, and where it stands among the plan's actions. */
export interface ReviewedTarget {
  readonly plan: Plan;
  readonly target: RetirementActionRequest;
  readonly index: number;
  readonly replacementIntent: unknown;
}

type FoundTarget =
  | { readonly ok: true; readonly found: ReviewedTarget }
  | { readonly ok: false; readonly issues: readonly ReviewIssue[] };

const INPUT_MEMBERS = ['plan', 'targetActionId', 'replacementIntent'];

export function findTarget(input: unknown): FoundTarget {
  if (!isPlainRecord(input)) return invalid('$', 'Manual review input must be an object.');
  const unexpected = Object.keys(input).filter((name) => !INPUT_MEMBERS.includes(name));
  if (unexpected.length > 0) {
    const issues = unexpected.map((name) =>
      reviewIssue(
        'invalidInput',
        name,
        `Unexpected manual-review field "${name}" is not accepted.`,
      ),
    );
    return { ok: false, issues };
  }
  const { targetActionId, replacementIntent } = input;
  if (!isStableId(targetActionId)) {
    return invalid('targetActionId', 'A nonblank stable target action ID is required.');
  }
  const plan = input['plan'] as Plan;
  const actions: unknown = plan.strategies.retirementActions;
  if (!Array.isArray(actions)) {
    return invalid(SCHEDULE, 'The Plan retirement-action schedule is unavailable.');
  }
  const places = [...actions.keys()];
  const gap = places.find((place) => !(place in actions));
  if (gap !== undefined) {
    const detail = 'The Plan retirement-action schedule must not contain empty array slots.';
    return invalid(fieldOfAction(gap), detail);
  }
  const [index, ...others] = places.filter((place) => {
    const action: unknown = actions[place];
    return isPlainRecord(action) && action['actionId'] === targetActionId;
  });
  if (index === undefined) {
    const detail = 'The target action ID does not exist in the Plan schedule.';
    return refused(reviewIssue('targetMissing', 'targetActionId', detail));
  }
  if (others.length > 0) {
    const detail = 'The target action ID is duplicated in the Plan schedule.';
    return refused(reviewIssue('targetAmbiguous', 'targetActionId', detail));
  }
  const { data: target } = persistedRetirementActionRequestSchema.safeParse(actions[index]);
  return target === undefined
    ? invalid(
        fieldOfAction(index),
        'The target action does not satisfy the retirement-action contract.',
      )
    : { ok: true, found: { plan, target, index, replacementIntent } };
}

const SCHEDULE = 'plan.strategies.retirementActions';

export const fieldOfAction = (index: number): string => `${SCHEDULE}.${index}`;

const refused = (issue: ReviewIssue): FoundTarget => ({ ok: false, issues: [issue] });

const invalid = (field: string, detail: string): FoundTarget =>
  refused(reviewIssue('invalidInput', field, detail));

export function planIdIssue({ id }: Plan): ReviewIssue | null {
  const detail =
    'The Plan must have a nonblank stable ID before manual review evidence can be created.';
  return isStableId(id) ? null : reviewIssue('invalidInput', 'plan.id', detail);
}

const isStableId = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '';
