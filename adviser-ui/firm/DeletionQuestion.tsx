import type { ReactNode } from 'react';
import { ConfirmModal } from '#planner-ui/dialogs/adviserDialogs.tsx';
import type { ModalPrompt } from '#planner-ui/dialogs/useModalPrompt.ts';

interface DeletionQuestionProps {
  readonly removal: Omit<ModalPrompt<{ readonly name: string }, true>, 'ask'>;
  readonly title: string;
  /**
   * The dialog's `aria-label`. Screen readers still read the title, because `KestrixModal` names
   * the dialog by its heading.
   */
  readonly label?: string;
  /** What is deleted, in a word: "template". */
  readonly noun: string;
  /** Tells the user what else the deletion changes, and what stays. */
  readonly children: ReactNode;
}

/** Asks for confirmation before one of the firm's templates or stencils is deleted. */
export function DeletionQuestion({
  removal,
  title,
  label = title,
  noun,
  children,
}: DeletionQuestionProps) {
  const { spec, resolve, cancel } = removal;
  return (
    spec && (
      <ConfirmModal
        label={label}
        title={title}
        confirmLabel={`Delete ${noun}`}
        onConfirm={() => resolve(true)}
        onClose={cancel}
      >
        Delete <strong>{spec.name.trim() || `this ${noun}`}</strong>? {children}
      </ConfirmModal>
    )
  );
}
