import { type Answer, answer } from '#archive-parser/records/answers.ts';
import type {
  HouseholdMapPromptUpdate,
  HouseholdMapStencilRun,
  ListedHouseholdMapStencilRun,
} from '#archive-parser/records/householdMaps/stencilRunRules.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';

/** A new note, a new state or both. Without a state, the prompt keeps its own. */
export type PromptChange = Pick<HouseholdMapPromptUpdate, 'promptId'> &
  Partial<Pick<HouseholdMapPromptUpdate, 'state' | 'note'>>;

interface WritePromptsOptions {
  readonly library: LibraryApi;
  readonly reload: () => Promise<readonly ListedHouseholdMapStencilRun[]>;
  readonly onWritten: (run: HouseholdMapStencilRun, change: PromptChange) => void;
}

/**
 * Makes several changes to the prompts of a checklist, one after another. If somebody else has
 * changed the checklist meanwhile, skips the change that was refused for that reason, makes the
 * others on the reloaded checklist, and returns the refusal at the end. Stops at any other refusal.
 */
export async function writePrompts(
  run: HouseholdMapStencilRun,
  changes: readonly PromptChange[],
  { library, reload, onWritten }: WritePromptsOptions,
): Promise<Answer<HouseholdMapStencilRun>> {
  let current: HouseholdMapStencilRun = run;
  let conflict: Answer<HouseholdMapStencilRun> | null = null;
  for (const change of changes) {
    const written = await library.updateHouseholdMapStencilRunPrompt(run.id, {
      state: stateOf(current, change.promptId),
      ...change,
      expectedRevision: current.revision,
    });
    if (written.ok) {
      current = written.value;
      onWritten(current, change);
    } else {
      if (written.reason !== 'revision_conflict') return written;
      const reloaded = (await reload()).find(({ id }) => id === run.id);
      if (!reloaded || reloaded.corrupted) return written;
      current = reloaded;
      conflict = written;
    }
  }
  return conflict ?? answer(current);
}

function stateOf({ promptStates }: HouseholdMapStencilRun, promptId: string) {
  return promptStates.find((entry) => entry.promptId === promptId)?.state ?? 'pending';
}
