/*
 * Edits one template draft: its name, description and ordered checks, with buttons to save, extend
 * or delete it. The record holds no copy of the draft; each edit builds a new draft and hands it
 * to change, and the result returns through the draft prop. The helpers in templateDrafts make and
 * convert checks against the detector catalog. Saving goes to the shared templates object, while
 * deletion is left to the caller.
 */
import type { AnnualReviewDetector } from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { addAndFocus } from '#planner-ui/kit/addAndFocus.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { CardActions } from '#planner-ui/kit/Card.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { Record } from '#planner-ui/kit/Record.tsx';
import { useListRemovals } from '#planner-ui/kit/removals.ts';
import firmPanel from '../firm/FirmPanel.module.css';
import styles from './AnnualReviewTemplatesPanel.module.css';
import { LongTextField } from './LongTextField.tsx';
import {
  checkOfDetector,
  checkOfKind,
  type EditableCheck,
  newManualCheck,
  nextDetectorCheck,
  type TemplateDraft,
  willRepin,
} from './templateDrafts.ts';
import type { useReviewTemplates } from './useReviewTemplates.ts';

/**
 * Used for useListRemovals and as the data-item mark on each row. Both must stay equal, or the
 * removals no longer find the rows of this list.
 */
const CHECKS = 'annual-review-checks';

interface ReviewTemplateRecordProps {
  readonly draft: TemplateDraft;
  /**
   * The same object goes to each record, so isBusy is true for all of them while savingId tells
   * which one is being saved.
   */
  readonly templates: ReturnType<typeof useReviewTemplates>;
  /**
   * Used here only when there is no further detector to add. Problems of the draft itself appear
   * in the status line of the record.
   */
  readonly tell: (notice: string) => void;
  /**
   * Called by the delete button without any question asked here; the caller has to confirm it.
   */
  readonly onRemove: () => void;
}

export function ReviewTemplateRecord({
  draft,
  templates,
  tell,
  onRemove,
}: ReviewTemplateRecordProps) {
  const { catalog, isBusy, savingId, isUnreadable, problemOf, change, save } = templates;
  // persisted is optional: the line with the engine version and the hashes is left out when a
  // draft has none.
  const { name, description, checks, persisted } = draft;
  const removals = useListRemovals(CHECKS);
  const problem = problemOf(draft);
  // Replaces the whole list and keeps the other fields of the draft. Rows find their own entry by
  // identity, not by label: with checks a, b and c, changing b gives a, next, c, and removing b
  // gives a, c. Two checks with equal labels thus stay apart.
  const setChecks = (next: readonly EditableCheck[]) => change({ ...draft, checks: next });
  const addDetector = () => {
    // The checks already in the draft are passed along so that the choice can take them into
    // account. An empty result means that there is nothing left to add.
    const next = nextDetectorCheck(catalog, checks);
    // The state change runs inside addAndFocus so that the focus can move to the row it creates.
    if (next) addAndFocus(() => setChecks([...checks, next]));
    else tell('No additional active detectors are available for this template.');
  };

  // A name of only spaces counts as empty and shows "New template". While any save or removal is
  // busy, the fieldset locks the fields. The save button stands outside it and has its own rule:
  // the draft being saved shows "Saving…", the other records have theirs disabled, and an
  // unreadable list disables all of them.
  return (
    <Record title={name.trim() || 'New template'} figure={countOf(checks.length, 'check')}>
      <fieldset className={firmPanel['fields']} disabled={isBusy}>
        <TextField
          label="Template name"
          value={name}
          onCommit={(text) => change({ ...draft, name: text })}
        />
        <LongTextField
          label="Description"
          rows={2}
          value={description}
          onCommit={(text) => change({ ...draft, description: text })}
        />
        <div ref={removals.list}>
          <ol className={firmPanel['rows']}>
            {checks.map((check) => (
              <CheckFields
                key={check.editorKey}
                check={check}
                catalog={catalog}
                onChange={(next) => setChecks(checks.map((one) => (one === check ? next : one)))}
                onRemove={(button) =>
                  removals.remove(button, check.label, () =>
                    setChecks(checks.filter((one) => one !== check)),
                  )
                }
              />
            ))}
          </ol>
        </div>
      </fieldset>
      {willRepin(draft, catalog) && (
        <Notice kind="info">
          Saving will repin one or more detector versions to the current registry.
        </Notice>
      )}
      <p role="status" className={firmPanel['problem']}>
        {problem}
      </p>
      <CardActions>
        <Button
          kind="main"
          working="Saving…"
          isWorking={savingId === draft.localId}
          disabled={isUnreadable || (isBusy && savingId !== draft.localId)}
          onClick={() => save(draft)}
        >
          Save template
        </Button>
        <Button
          isWorking={isBusy}
          onClick={() => addAndFocus(() => setChecks([...checks, newManualCheck()]))}
        >
          Add manual check
        </Button>
        <Button isWorking={isBusy} onClick={addDetector}>
          Add detector
        </Button>
        <Button isWorking={isBusy} onClick={onRemove}>
          Delete template
        </Button>
      </CardActions>
      {persisted && (
        <p className={styles['origin']}>
          Engine {persisted.engineVersion} · registry {persisted.registrySha256} · selected set{' '}
          {persisted.detectorSetSha256}
        </p>
      )}
    </Record>
  );
}

interface CheckFieldsProps {
  readonly check: EditableCheck;
  readonly catalog: readonly AnnualReviewDetector[];
  /**
   * Expects the complete check, not just the changed field, because the list puts it in the place
   * of the old one.
   */
  readonly onChange: (check: EditableCheck) => void;
  /**
   * Takes the pressed button, which the list passes on to removals.remove together with the label
   * of the check.
   */
  readonly onRemove: (button: HTMLElement) => void;
}

/**
 * Plain fields are changed by spreading the check. Kind and detector go through helpers instead,
 * because other fields of the check depend on them.
 */
function CheckFields({ check, catalog, onChange, onRemove }: CheckFieldsProps) {
  // The detector field exists only for checks of that kind. Deprecated detectors stay in the
  // options but cannot be chosen, so a check that already uses one still shows its name. An entry
  // with id "gap", version 1 and category "a" reads "gap · v1 · a".
  return (
    <li className={styles['check']} data-kind={check.kind} data-item={CHECKS}>
      <SelectField
        label="Kind"
        options={[
          { value: 'detector', label: 'Detector' },
          { value: 'manual', label: 'Manual' },
        ]}
        value={check.kind}
        onCommit={(kind) => onChange(checkOfKind(check, kind, catalog))}
      />
      {check.kind === 'detector' && (
        <SelectField
          label="Detector"
          options={catalog.map(({ id, version, category, deprecated }) => ({
            value: id,
            label: `${id} · v${version} · ${category}${deprecated ? ' (deprecated)' : ''}`,
            isDisabled: deprecated !== undefined,
          }))}
          value={check.detectorId}
          onCommit={(detectorId) => onChange(checkOfDetector(check, detectorId))}
        />
      )}
      <TextField
        label="Label"
        value={check.label}
        onCommit={(label) => onChange({ ...check, label })}
      />
      <SelectField
        label="Requirement"
        options={[
          { value: 'required', label: 'Required' },
          { value: 'optional', label: 'Optional' },
        ]}
        value={check.requirement}
        onCommit={(requirement) => onChange({ ...check, requirement })}
      />
      <LongTextField
        label="Instructions"
        rows={2}
        value={check.instructions}
        onCommit={(instructions) => onChange({ ...check, instructions })}
      />
      <Button
        small
        aria-label={`Remove check ${check.label}`}
        onClick={({ currentTarget }) => onRemove(currentTarget)}
      >
        Remove check
      </Button>
    </li>
  );
}
