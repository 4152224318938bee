import { flushSync } from 'react-dom';
import {
  MAX_HOUSEHOLD_MAP_STENCIL_DESCRIPTION_CHARS,
  MAX_HOUSEHOLD_MAP_STENCIL_INSTRUCTIONS_CHARS,
  MAX_HOUSEHOLD_MAP_STENCIL_LABEL_CHARS,
  MAX_HOUSEHOLD_MAP_STENCIL_NAME_CHARS,
  MAX_HOUSEHOLD_MAP_STENCIL_PERSONA_CHARS,
  MAX_HOUSEHOLD_MAP_STENCIL_PROMPTS,
} from '#archive-parser/records/recordLimits.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { addAndFocus } from '#planner-ui/kit/addAndFocus.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { CardActions } from '#planner-ui/kit/Card.tsx';
import { Fields } from '#planner-ui/kit/Fields.tsx';
import { Record } from '#planner-ui/kit/Record.tsx';
import { useListRemovals } from '#planner-ui/kit/removals.ts';
import { LongTextField } from '../annual-review/LongTextField.tsx';
import firmPanel from './FirmPanel.module.css';
import styles from './HouseholdMapStencilsPanel.module.css';
import {
  firstStencilProblem,
  movePrompt,
  newPrompt,
  type PromptDraft,
  type StencilDraft,
} from './stencilDrafts.ts';
import type { useFirmStencils } from './useFirmStencils.ts';

const PROMPTS = 'household-map-prompts';

interface StencilRecordProps {
  readonly draft: StencilDraft;
  readonly stencils: ReturnType<typeof useFirmStencils>;
  readonly onRemove: () => void;
}

export function StencilRecord({ draft, stencils, onRemove }: StencilRecordProps) {
  const { isBusy, savingId, change, save } = stencils;
  const { name, persona, description, prompts } = draft;
  const removals = useListRemovals(PROMPTS);
  const problem = firstStencilProblem(draft);
  const setPrompts = (next: readonly PromptDraft[]) => change({ ...draft, prompts: next });
  return (
    <Record title={name.trim() || 'New stencil'} figure={countOf(prompts.length, 'prompt')}>
      <fieldset className={firmPanel['fields']} disabled={isBusy}>
        <Fields>
          <TextField
            label="Stencil name"
            maxLength={MAX_HOUSEHOLD_MAP_STENCIL_NAME_CHARS}
            value={name}
            onCommit={(text) => change({ ...draft, name: text })}
          />
          <TextField
            label="Persona"
            maxLength={MAX_HOUSEHOLD_MAP_STENCIL_PERSONA_CHARS}
            value={persona}
            onCommit={(text) => change({ ...draft, persona: text })}
          />
        </Fields>
        <LongTextField
          label="Description"
          rows={2}
          maxLength={MAX_HOUSEHOLD_MAP_STENCIL_DESCRIPTION_CHARS}
          value={description}
          onCommit={(text) => change({ ...draft, description: text })}
        />
        <div ref={removals.list}>
          <ol className={firmPanel['rows']}>
            {prompts.map((prompt, place) => (
              <PromptFields
                key={prompt.editorKey}
                prompt={prompt}
                isFirst={place === 0}
                isLast={place === prompts.length - 1}
                onChange={(next) => setPrompts(prompts.map((one) => (one === prompt ? next : one)))}
                onMove={(delta) => setPrompts(movePrompt(prompts, prompt.editorKey, delta))}
                onRemove={(button) =>
                  removals.remove(button, prompt.label, () =>
                    setPrompts(prompts.filter((one) => one !== prompt)),
                  )
                }
              />
            ))}
          </ol>
        </div>
      </fieldset>
      <p role="status" className={firmPanel['problem']}>
        {problem}
      </p>
      <CardActions>
        <Button
          kind="main"
          working="Saving…"
          isWorking={savingId === draft.localId}
          disabled={problem !== null || (isBusy && savingId !== draft.localId)}
          onClick={() => save(draft)}
        >
          Save stencil
        </Button>
        <Button
          isWorking={isBusy}
          disabled={prompts.length >= MAX_HOUSEHOLD_MAP_STENCIL_PROMPTS}
          onClick={() => addAndFocus(() => setPrompts([...prompts, newPrompt()]))}
        >
          Add prompt
        </Button>
        <Button isWorking={isBusy} onClick={onRemove}>
          Delete stencil
        </Button>
      </CardActions>
    </Record>
  );
}

interface PromptFieldsProps {
  readonly prompt: PromptDraft;
  readonly isFirst: boolean;
  readonly isLast: boolean;
  readonly onChange: (prompt: PromptDraft) => void;
  readonly onMove: (delta: number) => void;
  readonly onRemove: (button: HTMLElement) => void;
}

function PromptFields({ prompt, isFirst, isLast, onChange, onMove, onRemove }: PromptFieldsProps) {
  const move = (button: HTMLElement, delta: number) => {
    flushSync(() => onMove(delta));
    // The button can lose the focus when two rows change places.
    button.focus();
  };
  return (
    <li className={styles['prompt']} data-item={PROMPTS}>
      <TextField
        label="Prompt"
        placeholder="e.g. Is a buy-sell agreement in place?"
        maxLength={MAX_HOUSEHOLD_MAP_STENCIL_LABEL_CHARS}
        value={prompt.label}
        onCommit={(label) => onChange({ ...prompt, label })}
      />
      <TextField
        label="Category"
        maxLength={MAX_HOUSEHOLD_MAP_STENCIL_PERSONA_CHARS}
        value={prompt.category}
        onCommit={(category) => onChange({ ...prompt, category })}
      />
      <LongTextField
        label="Instructions"
        rows={2}
        maxLength={MAX_HOUSEHOLD_MAP_STENCIL_INSTRUCTIONS_CHARS}
        value={prompt.instructions}
        onCommit={(instructions) => onChange({ ...prompt, instructions })}
      />
      <div>
        <Button
          small
          aria-label={`Move up ${prompt.label}`}
          // Uses `isWorking` instead of `disabled`, because a disabled button would lose the
          // keyboard focus.
          isWorking={isFirst}
          onClick={({ currentTarget }) => move(currentTarget, -1)}
        >
          Move up
        </Button>
        <Button
          small
          aria-label={`Move down ${prompt.label}`}
          isWorking={isLast}
          onClick={({ currentTarget }) => move(currentTarget, 1)}
        >
          Move down
        </Button>
        <Button
          small
          aria-label={`Remove prompt ${prompt.label}`}
          onClick={({ currentTarget }) => onRemove(currentTarget)}
        >
          Remove prompt
        </Button>
      </div>
    </li>
  );
}
