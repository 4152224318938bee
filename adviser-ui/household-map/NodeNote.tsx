/*
 * Shows the fields of one map item's note and a link to the page where the item itself is edited.
 * The form keeps no state of its own: fields take their values from `draft`, and a change goes to
 * `onDraft` as a new draft. Storing the note is left to the parent.
 */
import { Link } from 'react-router';
import { ANNOTATION_STATUSES } from '#archive-parser/records/householdMaps/householdMapAnnotationRules.ts';
import {
  MAX_HOUSEHOLD_MAP_LABEL_CHARS,
  MAX_HOUSEHOLD_MAP_TEXT_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import { DateField } from '#planner-ui/form/DateField.tsx';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { Fields } from '#planner-ui/kit/Fields.tsx';
import { LongTextField } from '../annual-review/LongTextField.tsx';
import { ANNOTATION_STATUS_LABEL } from './discoveryTexts.ts';
import type { AnnotationDraft, DiscoveryNode } from './discoveryViewModel.ts';
import styles from './NodeNote.module.css';

interface NodeNoteProps {
  /**
   * Supplies the heading and the link. Its `annotation` is not read here, because the fields show
   * the draft, which may differ from the stored note.
   */
  readonly node: DiscoveryNode;
  /**
   * Forms the link together with `editTo`, which therefore must not start with a slash.
   */
  readonly planId: string;
  /**
   * Has to be the latest draft passed to `onDraft`. Each change copies the other values from it,
   * so an outdated draft would undo earlier edits.
   */
  readonly draft: AnnotationDraft;
  /**
   * Gets a complete draft, not just the changed value: choosing "Confirmed" passes on the note,
   * source and date as they were.
   */
  readonly onDraft: (draft: AnnotationDraft) => void;
}

/**
 * Edits the note on a map item: its text, how sure the adviser is, and the source and date of the
 * information.
 */
export function NodeNote({ node, planId, draft, onDraft }: NodeNoteProps) {
  return (
    <section aria-labelledby="chosen-item">
      <header className={styles['head']}>
        <h2 id="chosen-item">{node.label}</h2>
        <Link to={`/plan/${planId}/${node.editTo}`}>Open it in the plan</Link>
      </header>
      <Fields>
        <SelectField
          label="Status"
          options={ANNOTATION_STATUSES.map((status) => ({
            value: status,
            label: ANNOTATION_STATUS_LABEL[status],
          }))}
          value={draft.status}
          onCommit={(status) => onDraft({ ...draft, status })}
        />
        <LongTextField
          label="Note"
          rows={3}
          maxLength={MAX_HOUSEHOLD_MAP_TEXT_CHARS}
          value={draft.note}
          onCommit={(note) => onDraft({ ...draft, note })}
        />
        <TextField
          label="Source"
          maxLength={MAX_HOUSEHOLD_MAP_LABEL_CHARS}
          value={draft.sourceLabel}
          onCommit={(sourceLabel) => onDraft({ ...draft, sourceLabel })}
        />
        <DateField
          label="As of"
          value={draft.asOfIso}
          onCommit={(asOfIso) => onDraft({ ...draft, asOfIso })}
        />
      </Fields>
    </section>
  );
}
