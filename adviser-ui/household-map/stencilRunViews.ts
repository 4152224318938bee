/*
 * Turns the stored checklist runs of a household into what a view shows, and a prompt into the
 * input for a follow-up. The prompts come from the snapshot inside the run and the answers from
 * its `promptStates`, and the two are joined by prompt id. Everything here is a pure function
 * without state of its own, so results can be recomputed from a run at any time.
 */
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { HouseholdMapPrompt } from '#archive-parser/records/householdMaps/stencilRules.ts';
import type {
  HouseholdMapStencilRun,
  ListedHouseholdMapStencilRun,
  NewHouseholdMapFollowUp,
} from '#archive-parser/records/householdMaps/stencilRunRules.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { formatAsOf, householdMapErrorText } from './discoveryTexts.ts';
import type { Checklists } from './readDiscovery.ts';

type PromptState = HouseholdMapStencilRun['promptStates'][number];

export const STENCIL_PROMPT_STATE_LABEL: Readonly<Record<PromptState['state'], string>> = {
  pending: 'Pending',
  confirmed: 'Confirmed',
  not_applicable: 'Not applicable',
  follow_up: 'Follow-up',
};

/**
 * The states that an adviser can choose. Creating a follow-up sets the remaining state,
 * `follow_up`.
 */
export const STENCIL_PROMPT_EDITABLE_STATES = ['pending', 'confirmed', 'not_applicable'] as const;
export type EditablePromptState = (typeof STENCIL_PROMPT_EDITABLE_STATES)[number];

/** A prompt of a checklist with its state and note. */
export interface StencilPromptRow extends PromptState {
  readonly prompt: HouseholdMapPrompt;
  readonly hasFollowUp: boolean;
}

export function mergeStencilPromptRows({
  promptSnapshot,
  promptStates,
}: HouseholdMapStencilRun): readonly StencilPromptRow[] {
  // Rows keep the order of `promptStates`. A state whose prompt is not in the snapshot gives no
  // row.
  return promptStates.flatMap((entry) => {
    const prompt = promptSnapshot.find(({ id }) => id === entry.promptId);
    // Either sign is enough: a prompt that still carries an `actionId` counts as having a
    // follow-up even if its state is now, say, `confirmed`.
    const hasFollowUp = entry.state === 'follow_up' || entry.actionId !== null;
    return prompt ? [{ ...entry, prompt, hasFollowUp }] : [];
  });
}

export function stencilRunProgress({ promptStates }: HouseholdMapStencilRun): string {
  // Every state except `pending` counts, also `not_applicable`. With states pending, confirmed and
  // follow_up, `addressed` is 2 of 3.
  const addressed = promptStates.filter(({ state }) => state !== 'pending').length;
  return `${addressed} of ${countOf(promptStates.length, 'prompt')} addressed`;
}

export function stencilRunListItem(run: ListedHouseholdMapStencilRun) {
  // A run without the `corrupted` field counts as readable. Only then are its name and prompt
  // states used for the labels.
  const { id, stencilName, persona, createdAtIso, corrupted = false } = run;
  return {
    id,
    name: corrupted ? 'Unreadable checklist' : stencilName,
    persona,
    startedLabel: formatAsOf(createdAtIso) ?? createdAtIso,
    progressLabel: corrupted ? 'Unreadable' : stencilRunProgress(run),
    corrupted,
  };
}

/** The checklists that can be started, those of the firm first. */
export function stencilStartOptions({
  firmStencils,
  builtInStencils,
}: Pick<Checklists, 'firmStencils' | 'builtInStencils'>) {
  return [
    ...firmStencils.map(({ id, name, persona }) => ({ value: id, label: `${name} · ${persona}` })),
    ...builtInStencils.map(({ id, name, persona }) => ({
      value: id,
      label: `${name} · ${persona} (built-in)`,
    })),
  ];
}

export function createStencilFollowUpInput(
  { stencilName }: HouseholdMapStencilRun,
  { id, label }: HouseholdMapPrompt,
  note: string,
): NewHouseholdMapFollowUp {
  // A follow-up from a checklist has neither a detail nor a date, but the input needs both fields.
  const nothing = { detail: '', asOfIso: null };
  return { ...nothing, nodeKey: `stencil:${id}`, title: label, sourceLabel: stencilName, note };
}

export function stencilRunErrorText(reason: RefusalReason): string {
  return householdMapErrorText(reason, 'checklist');
}
