import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type {
  MigrationAttention,
  MigrationBatch,
  MigrationBatchEntryView,
  MigrationEntryState,
} from '#archive-parser/records/intake/migrationBatchBody.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';

/**
 * A batch that is opened lists its households in the order of these states, so those that need
 * attention come first.
 */
export const STATE_LABELS: Readonly<Record<MigrationEntryState, string>> = {
  'needs-attention': 'Needs attention',
  'approval-needed': 'Approval needed',
  'follow-up': 'Follow-up',
  'ready-for-review': 'Ready for review',
  completed: 'Completed',
  excluded: 'Excluded',
};

export const isWarned = ({ state }: MigrationBatchEntryView): boolean =>
  state === 'needs-attention' || state === 'approval-needed';

export const isDone = ({ state }: MigrationBatchEntryView): boolean =>
  state === 'completed' || state === 'excluded';

/** For each code a short text for the list, and a longer one for the household's card. */
const ATTENTION_TEXTS: Readonly<Record<MigrationAttention, readonly [string, string]>> = {
  SESSION_MISSING: [
    'The intake was deleted',
    'Its intake was deleted. Only deleting the whole batch takes this household out of it.',
  ],
  SESSION_UNREADABLE: [
    'The intake cannot be read',
    'Its intake cannot be read any more. Only deleting the whole batch takes this household out of it.',
  ],
  CLIENT_BINDING_CHANGED: [
    'The intake is another household’s now',
    'Its intake belongs to another household now. Exclude it, and begin a new intake.',
  ],
  SOURCE_BINDING_CHANGED: [
    'The intake has another source now',
    'Its intake has another source than when the batch was made. Exclude it, and begin a new intake.',
  ],
  CLIENT_MISSING: [
    'The household was removed',
    'This household is not in the library any more. Exclude it.',
  ],
  CLIENT_SNAPSHOT_CHANGED: [
    'Another household has taken its place',
    'The household was removed and entered again since. Exclude it, and begin a new intake.',
  ],
  CLIENT_APPROVAL_REQUIRED: [
    'The household has not agreed',
    'The household has not agreed to the move yet. Until it has, its intake cannot be approved.',
  ],
  SESSION_NOT_APPROVED: ['The intake is not approved', 'Its intake has not become a plan yet.'],
  APPROVED_PLAN_MISSING: [
    'There is no plan',
    'Its intake is closed, and the library has no plan of it. If that was deleted, bring it back from a backup. Otherwise only deleting the whole batch takes this household out of it.',
  ],
  APPROVED_PLAN_WRONG_CLIENT: [
    'The plan is another household’s now',
    'The plan that was made of its intake belongs to another household now. Only deleting the whole batch takes this household out of it.',
  ],
};

/**
 * Whether the household can still be excluded. It cannot once its intake is closed, deleted or
 * unreadable.
 */
export const canBeExcluded = (entry: MigrationBatchEntryView): boolean =>
  !isDone(entry) && !entry.attention.some((code) => BEYOND_EXCLUSION.has(code));

const BEYOND_EXCLUSION: ReadonlySet<MigrationAttention> = new Set([
  'SESSION_MISSING',
  'SESSION_UNREADABLE',
  'APPROVED_PLAN_MISSING',
  'APPROVED_PLAN_WRONG_CLIENT',
]);

/** Why an entry needs attention or was excluded, for its row. Null for any other entry. */
export function reasonOf({ state, attention, exclusion }: MigrationBatchEntryView): string | null {
  if (exclusion) return exclusion.reason;
  const [first] = mostPressing(attention);
  return state === 'needs-attention' && first ? ATTENTION_TEXTS[first][0] : null;
}

/**
 * Leaves out the household's missing agreement to the move if there are other problems, because the
 * agreement cannot be recorded before these are solved.
 */
function mostPressing(attention: readonly MigrationAttention[]): readonly MigrationAttention[] {
  const others = attention.filter((code) => code !== 'CLIENT_APPROVAL_REQUIRED');
  return others.length > 0 ? others : attention;
}

/** Says what an entry of the batch waits for, or what became of it. */
export function waitsFor(
  { state, attention, exclusion }: MigrationBatchEntryView,
  { completedAtIso }: MigrationBatch,
): string {
  if (exclusion) {
    return completedAtIso === undefined
      ? 'This household stays out of the move. Its intake can be approved once the batch is completed or deleted.'
      : 'This household stayed out of the move. Its intake can be approved by itself.';
  }
  if (attention.length > 0) {
    const texts = mostPressing(attention).map((code) => ATTENTION_TEXTS[code]);
    if (completedAtIso === undefined) return texts.map(([, whatToDo]) => whatToDo).join(' ');
    // A completed batch has problems only if it was restored from a backup. It shows what has
    // changed since its completion, and cannot be changed itself.
    return `This batch is completed. Since then: ${texts.map(([inShort]) => inShort).join('. ')}.`;
  }
  switch (state) {
    case 'completed':
      return 'This household has come over: its plan is approved.';
    case 'follow-up':
      return 'The household has agreed. Its intake waits for a follow-up.';
    default:
      return 'The household has agreed. Its intake can be reviewed and approved.';
  }
}

/** "3 of 9 completed, 1 excluded" */
export function progressOf({ entries }: MigrationBatch): string {
  const count = (wanted: MigrationEntryState) =>
    entries.filter(({ state }) => state === wanted).length;
  const excluded = count('excluded');
  const completed = `${count('completed')} of ${entries.length} completed`;
  return excluded > 0 ? `${completed}, ${excluded} excluded` : completed;
}

/** Says what keeps the batch from being completed. Null if nothing does. */
export function whatIsMissing({ entries }: MigrationBatch): string | null {
  const { length } = entries.filter((entry) => !isDone(entry));
  return length === 0
    ? null
    : `${countOf(length, 'household')} ${length === 1 ? 'is' : 'are'} not done.`;
}

const day = new Intl.DateTimeFormat('en-US', { month: 'long', day: 'numeric' });
const dayOfAnyYear = new Intl.DateTimeFormat('en-US', { dateStyle: 'long' });

/** "Batch of December 21" */
export function batchName({ createdAtIso }: MigrationBatch): string {
  const created = new Date(createdAtIso);
  const isThisYear = created.getFullYear() === new Date().getFullYear();
  return `Batch of ${(isThisYear ? day : dayOfAnyYear).format(created)}`;
}

/**
 * Explains why a change to a batch was refused. `doing` names the change: "exclude the household".
 */
export function migrationErrorNotice(reason: RefusalReason, doing: string): string {
  return `Could not ${doing}. ${REFUSALS[reason] ?? 'The library could not be read or written.'}`;
}

const REFUSALS: Readonly<Partial<Record<RefusalReason, string>>> = {
  not_found: 'It is not in the library any more.',
  corrupted: 'Something that it needs cannot be read any more.',
  invalid_input:
    'It has to be known who is working, with an e-mail address. Say so in the settings.',
  duplicate_session: 'An intake was chosen twice.',
  already_linked: 'One of the intakes is in another open batch.',
  invalid_state: 'How things stand no longer allows that.',
  conflict: 'This household needs attention first.',
  incomplete: 'Not every household is done.',
  cap_reached: 'Together, these intakes are too large for one batch.',
  library_busy_restore: 'The library is being restored. Try again when that is done.',
};
