import type { MessageBoxAnswer, OpenFileAnswer, SaveFileAnswer } from '#platform/system.ts';

/** Whether the windows are locked, and how often they were locked since the program started. */
interface LockGuardState {
  readonly locked: boolean;
  readonly generation: number;
}

let state: LockGuardState = { locked: false, generation: 0 };

export function setInactivityLocked(locked: boolean): void {
  if (locked === state.locked) return;
  state = { locked, generation: state.generation + (locked ? 1 : 0) };
}

export function isInactivityLocked(): boolean {
  return state.locked;
}

export function guardOpenDialog(run: () => Promise<OpenFileAnswer>): Promise<OpenFileAnswer> {
  return guardDialogInteraction(
    run,
    { canceled: true, filePaths: [] },
    ({ canceled, filePaths }) => !canceled && filePaths.length > 0,
  );
}

export function guardSaveDialog(run: () => Promise<SaveFileAnswer>): Promise<SaveFileAnswer> {
  return guardDialogInteraction(
    run,
    { canceled: true },
    ({ canceled, filePath }) => !canceled && Boolean(filePath),
  );
}

export function guardMessageBox(
  run: () => Promise<MessageBoxAnswer>,
  cancelId: number,
): Promise<MessageBoxAnswer> {
  return guardDialogInteraction(
    run,
    { response: cancelId },
    ({ response }) => response !== cancelId,
  );
}

export function guardDialogInteraction<Answer>(
  run: () => Promise<Answer>,
  canceled: Answer,
  isAffirmative: (answer: Answer) => boolean,
): Promise<Answer> {
  return runGuardedDialog(() => state, run, canceled, isAffirmative);
}

/**
 * Shows a dialog and returns its answer. While the windows are locked, shows nothing and returns
 * `canceled`. A dialog that is already open stays visible when the windows are locked, and anybody
 * passing by could answer it. So a confirming answer counts as `canceled` during the lock.
 */
export async function runGuardedDialog<Answer>(
  getState: () => LockGuardState,
  run: () => Promise<Answer>,
  canceled: Answer,
  isAffirmative: (answer: Answer) => boolean,
): Promise<Answer> {
  const before = getState();
  if (before.locked) return canceled;
  const answer = await run();
  const after = getState();
  const isVoid = after.locked && after.generation > before.generation;
  return isVoid && isAffirmative(answer) ? canceled : answer;
}
