import type { ReactNode } from 'react';
import { ConfirmModal, TextEntryModal } from '#planner-ui/dialogs/adviserDialogs.tsx';
import { useModalPrompt } from '#planner-ui/dialogs/useModalPrompt.ts';

interface Question {
  readonly title: string;
  readonly body: string;
  readonly confirmLabel: string;
  readonly danger?: boolean;
}

interface TextQuestion {
  readonly title: string;
  readonly description: string;
  readonly fieldLabel: string;
  readonly confirmLabel: string;
  readonly danger?: boolean;
  readonly initialValue?: string;
}

export interface CockpitQuestions {
  readonly confirm: (question: Question) => Promise<boolean>;
  /** Returns the trimmed text, which is never empty. Null if the user cancels. */
  readonly askText: (question: TextQuestion) => Promise<string | null>;
  /** The open question, which the screen has to show. */
  readonly dialogs: ReactNode;
}

/**
 * The dialogs in which the tax cockpit and the memo page ask before some changes. If the user
 * leaves the page instead, nothing changes.
 */
export function useCockpitQuestions(): CockpitQuestions {
  const confirmation = useModalPrompt<Question, true>();
  const entry = useModalPrompt<TextQuestion, string>();
  return {
    confirm: async (question) => (await confirmation.ask(question)) === true,
    askText: entry.ask,
    dialogs: (
      <>
        {confirmation.spec && (
          <ConfirmModal
            label={confirmation.spec.title}
            title={confirmation.spec.title}
            confirmLabel={confirmation.spec.confirmLabel}
            danger={confirmation.spec.danger ?? false}
            onConfirm={() => confirmation.resolve(true)}
            onClose={confirmation.cancel}
          >
            {confirmation.spec.body}
          </ConfirmModal>
        )}
        {entry.spec && (
          <TextEntryModal
            {...entry.spec}
            label={entry.spec.title}
            onConfirm={entry.resolve}
            onClose={entry.cancel}
          />
        )}
      </>
    ),
  };
}
