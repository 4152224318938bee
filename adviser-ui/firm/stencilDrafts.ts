import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type {
  HouseholdMapPrompt,
  HouseholdMapStencil,
  HouseholdMapStencilInput,
} from '#archive-parser/records/householdMaps/stencilRules.ts';
import type { RecordDraft } from '../library/useRecordDrafts.ts';

export interface StencilDraft
  extends RecordDraft<HouseholdMapStencil>,
    Pick<HouseholdMapStencil, 'name' | 'persona' | 'description'> {
  readonly prompts: readonly PromptDraft[];
}

export interface PromptDraft extends Omit<HouseholdMapPrompt, 'id'> {
  readonly editorKey: string;
  /** Missing in a new prompt: the library assigns one when the stencil is saved. */
  readonly id?: string;
}

export function draftFromStencil(
  persisted: HouseholdMapStencil,
  localId: string = crypto.randomUUID(),
): StencilDraft {
  const { name, persona, description } = persisted;
  const prompts = persisted.prompts.map((prompt) => ({ ...prompt, editorKey: prompt.id }));
  return { localId, persisted, name, persona, description, prompts };
}

export const newStencilDraft = (): StencilDraft => ({
  localId: crypto.randomUUID(),
  persisted: null,
  name: '',
  persona: '',
  description: '',
  prompts: [newPrompt()],
});

export const newPrompt = (): PromptDraft => ({
  editorKey: crypto.randomUUID(),
  label: '',
  instructions: '',
  category: '',
});

export function inputFromDraft({
  name,
  persona,
  description,
  prompts,
}: StencilDraft): HouseholdMapStencilInput {
  return {
    name,
    persona,
    description,
    prompts: prompts.map(({ editorKey: _, ...prompt }) => prompt),
  };
}

/** Turns a built-in stencil into the input for a new stencil with the same content. */
export const inputFromStencil = ({
  name,
  persona,
  description,
  prompts,
}: HouseholdMapStencil): HouseholdMapStencilInput => ({ name, persona, description, prompts });

/**
 * Names the first mistake that would keep a stencil from being saved. Null if this function finds
 * none.
 */
export function firstStencilProblem({ name, persona, prompts }: StencilDraft): string | null {
  if (isBlank(name)) return 'Every stencil needs a name.';
  if (isBlank(persona)) return 'Every stencil needs a persona.';
  if (prompts.length === 0) return `${name}: add at least one discovery prompt.`;
  return prompts.some(({ label }) => isBlank(label))
    ? `${name}: every prompt needs a question label.`
    : null;
}

const isBlank = (text: string) => text.trim() === '';

/** Moves a prompt by `delta` places. A prompt that would leave the list stays where it is. */
export function movePrompt(
  prompts: readonly PromptDraft[],
  editorKey: string,
  delta: number,
): readonly PromptDraft[] {
  const from = prompts.findIndex((prompt) => prompt.editorKey === editorKey);
  const moved = prompts[from];
  if (!moved || !prompts[from + delta]) return [...prompts];
  return prompts.toSpliced(from, 1).toSpliced(from + delta, 0, moved);
}

export function stencilSaveNotice(reason: RefusalReason): string {
  switch (reason) {
    case 'revision_conflict':
      return 'This discovery stencil changed elsewhere. The saved version has been reloaded.';
    case 'cap_reached':
      return 'The firm already has the maximum number of discovery stencils.';
    case 'invalid_input':
      return 'Could not save the discovery stencil — every stencil needs a name, a persona, and at least one prompt with a question label.';
    default:
      return `Could not save discovery stencil (${reason}).`;
  }
}
