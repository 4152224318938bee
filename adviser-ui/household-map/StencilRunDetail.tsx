/*
 * Shows a checklist run as one block per prompt. `mergeStencilPromptRows` turns the run into rows,
 * and every edit goes to `checklists`, the object that `useStencilRuns` returns. The components
 * hold no state themselves: a note's text is asked from `checklists` on each render, so the parent
 * must render again after a change.
 */
import type { HouseholdMapStencilRun } from '#archive-parser/records/householdMaps/stencilRunRules.ts';
import { MAX_HOUSEHOLD_MAP_STENCIL_NOTE_CHARS } from '#archive-parser/records/recordLimits.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { LongTextField } from '../annual-review/LongTextField.tsx';
import styles from './StencilRunDetail.module.css';
import {
  mergeStencilPromptRows,
  STENCIL_PROMPT_EDITABLE_STATES,
  STENCIL_PROMPT_STATE_LABEL,
  type StencilPromptRow,
} from './stencilRunViews.ts';
import type { useStencilRuns } from './useStencilRuns.ts';

interface StencilRunDetailProps {
  readonly run: HouseholdMapStencilRun;
  /**
   * Shared by all prompts of the run. `typeNote` names the prompt it is about, while `leaveNote`
   * takes the run alone.
   */
  readonly checklists: ReturnType<typeof useStencilRuns>;
  /** True while a change is being stored. */
  readonly locked: boolean;
}

/**
 * The open checklist: its prompts, each with its state, its note and a button to create a
 * follow-up.
 */
export function StencilRunDetail({ run, checklists, locked }: StencilRunDetailProps) {
  return (
    <section aria-label={run.stencilName}>
      <p>
        <strong>{run.stencilName}</strong> · {run.persona} · prompts to raise, not data
      </p>
      {mergeStencilPromptRows(run).map((row) => (
        <Prompt key={row.promptId} row={row} run={run} checklists={checklists} locked={locked} />
      ))}
    </section>
  );
}

interface PromptProps extends StencilRunDetailProps {
  readonly row: StencilPromptRow;
}

/**
 * The name of the radio buttons joins run and prompt, which makes each prompt a group of its own;
 * with the run's id alone, a choice on one prompt would clear the others. `aria-disabled` lets the
 * radio buttons keep the focus while a change is being stored, and their `onChange` still reaches
 * `setState`.
 */
function Prompt({ row, run, checklists, locked }: PromptProps) {
  const { prompt, promptId, state, actionId, hasFollowUp } = row;
  // The same text fills the field and goes along with `setState` and `createFollowUp`, so both
  // work with what the adviser sees.
  const note = checklists.noteOf(run, row);
  return (
    <div className={styles['prompt']}>
      <h3>Prompt: {prompt.label}</h3>
      {prompt.instructions && <p>{prompt.instructions}</p>}
      {prompt.category && <p>Category: {prompt.category}</p>}
      {state === 'follow_up' && (
        <p>
          {STENCIL_PROMPT_STATE_LABEL[state]}{' '}
          {actionId === null ? 'marked on this prompt.' : 'recorded for this prompt.'}
        </p>
      )}
      <fieldset aria-label="Prompt state">
        {STENCIL_PROMPT_EDITABLE_STATES.map((choice) => (
          <label key={choice}>
            <input
              type="radio"
              name={`${run.id}/${promptId}`}
              aria-disabled={locked}
              checked={state === choice}
              onChange={() => checklists.setState(run, promptId, choice, note)}
            />{' '}
            {STENCIL_PROMPT_STATE_LABEL[choice]}
          </label>
        ))}
      </fieldset>
      <div className={styles['note']}>
        <LongTextField
          label="Note"
          rows={2}
          maxLength={MAX_HOUSEHOLD_MAP_STENCIL_NOTE_CHARS}
          value={note}
          onCommit={(text) => checklists.typeNote(run, promptId, text)}
          onLeave={() => checklists.leaveNote(run)}
        />
        <Button
          small
          disabled={hasFollowUp}
          isWorking={locked}
          onClick={() => checklists.createFollowUp(run, row, note)}
        >
          Create follow-up
        </Button>
      </div>
    </div>
  );
}
