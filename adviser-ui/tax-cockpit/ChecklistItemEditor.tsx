import { useState } from 'react';
import type { TaxChecklistItem } from '#archive-parser/records/taxRecords/taxChecklistItems.ts';
import {
  isLegalTaxChecklistTransition,
  TAX_CHECKLIST_STATUSES,
  type TaxChecklistStatus,
} from '#archive-parser/records/taxRecords/taxChecklistStatus.ts';
import { formatUsdCents } from '#planner-ui/editor/retirement-actions/exactCents.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { StatusPill, type Tone } from '#planner-ui/kit/StatusPill.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import styles from './ChecklistItemEditor.module.css';
import { TAX_CHECKLIST_STATUS_LABEL } from './checklistTexts.ts';
import { hasValidRange, WorkflowFields } from './WorkflowFields.tsx';

interface ChecklistItemEditorProps {
  readonly item: TaxChecklistItem;
  /** Whose money the action moves, and where: "Ann, from IRA to Roth IRA". */
  readonly words: string;
  readonly isYearEnded: boolean;
  /** Whether the checklist is superseded, so that its items can no longer change. */
  readonly isLocked: boolean;
  readonly isBusy: boolean;
  readonly startsOpen: boolean;
  readonly onSave: (edited: TaxChecklistItem) => void;
  readonly onMove: (item: TaxChecklistItem, status: TaxChecklistStatus) => void;
}

/**
 * An adopted action with its workflow fields. Any change that is stored replaces all items of the
 * checklist, and with them everything typed but not saved. So only one item is open at a time, and
 * unsaved text is marked.
 */
export function ChecklistItemEditor(props: ChecklistItemEditorProps) {
  const { item, words, isYearEnded, isLocked, isBusy, startsOpen, onSave, onMove } = props;
  // Only the first value counts, because afterwards the user decides which item is open.
  const [isOpenAtFirst] = useState(startsOpen);
  const [isMoved, setMoved] = useState(false);
  const [copy, setCopy] = useState({ item, edited: item });
  if (copy.item !== item) setCopy({ item, edited: item });
  const { edited } = copy;
  const isUnsaved = edited !== copy.item;
  const targets = TAX_CHECKLIST_STATUSES.filter(
    (status) =>
      isLegalTaxChecklistTransition(item.status, status) && !(status === 'approved' && isYearEnded),
  );
  return (
    <details className={styles['item']} name="checklist-item" open={isOpenAtFirst}>
      <summary>
        {/* The pressed button disappears with the old status, so the new status takes the focus. */}
        <TakesFocus key={item.status} isWanted={isMoved}>
          <StatusPill tone={STATUS_TONES[item.status]}>
            {TAX_CHECKLIST_STATUS_LABEL[item.status]}
          </StatusPill>
        </TakesFocus>
        <span>
          {item.kind} · {item.year}
        </span>
        {isYearEnded && <StatusPill tone="warn">Tax year ended</StatusPill>}
        {isUnsaved && <StatusPill tone="warn">Not saved</StatusPill>}
        <span className={styles['amount']}>engine {formatUsdCents(item.requestedAmountCents)}</span>
        <span className={styles['words']}>{words}</span>
      </summary>
      <WorkflowFields
        fields={edited}
        disabled={isBusy || isLocked}
        onEdit={(changes) =>
          setCopy((last) => ({ ...last, edited: { ...last.edited, ...changes } }))
        }
      />
      <div className={styles['buttons']}>
        <Button
          small
          isWorking={isBusy}
          disabled={isLocked || !hasValidRange(edited)}
          onClick={() => onSave(edited)}
        >
          Save workflow fields
        </Button>
        {targets.map((status) => (
          <Button
            key={status}
            small
            isWorking={isBusy}
            disabled={isLocked}
            onClick={() => {
              setMoved(true);
              onMove(item, status);
            }}
          >
            {TAX_CHECKLIST_STATUS_LABEL[status]}
          </Button>
        ))}
      </div>
      {isUnsaved && targets.length > 0 && (
        <p className={styles['words']}>Save first: a new status drops what is not saved.</p>
      )}
    </details>
  );
}

const STATUS_TONES: Readonly<Record<TaxChecklistStatus, Tone>> = {
  proposed: 'muted',
  discussWithCpa: 'accent',
  approved: 'good',
  executed: 'good',
  superseded: 'muted',
};
