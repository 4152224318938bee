import type { ReactNode } from 'react';
import { ConfirmModal } from '#planner-ui/dialogs/adviserDialogs.tsx';
import type { ModalPrompt } from '#planner-ui/dialogs/useModalPrompt.ts';

interface DeletionQuestionProps {
  readonly removal: Omit<ModalPrompt<{ readonly name: string }, true>, 'ask'>;
  readonly title: string;
  /** What the dialog is called, where that is not its title. */
  readonly label?: string;
  /** What is deleted, in a word: "template". */
  readonly noun: string;
  /** Says what stays, and what goes with it. */
  readonly children: ReactNode;
}

/** Asks before something of the firm's own is deleted. */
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
