import { type FormEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '../kit/Button.tsx';
import { ChoiceButtons, type DescribedOption } from '../kit/ChoiceButtons.tsx';
import { FieldShell } from '../kit/FieldShell.tsx';
import { DialogActions, Modal } from './Modal.tsx';

interface ConfirmOptions {
  readonly title: string;
  readonly body: ReactNode;
  readonly confirmLabel?: string;
  readonly cancelLabel?: string;
  readonly danger?: boolean;
  /** Words that have to be typed before the user can confirm, in capitals or not. */
  readonly typedConfirmation?: string;
  /** Something to do before answering, such as saving a copy. */
  readonly extraAction?: { readonly label: string; readonly run: () => void };
}

interface PromptOptions {
  readonly title: string;
  readonly label: string;
  readonly defaultValue?: string;
  readonly maxLength?: number;
  readonly confirmLabel?: string;
  readonly cancelLabel?: string;
}

interface AlertOptions {
  readonly title: string;
  readonly body: ReactNode;
  readonly closeLabel?: string;
}

interface ChoiceOptions<Value extends string> {
  readonly title: string;
  readonly body: ReactNode;
  readonly choices: readonly DescribedOption<Value>[];
}

export interface Dialogs {
  readonly confirm: (options: ConfirmOptions) => Promise<boolean>;
  /** Returns the text as typed. Null if the user cancels, or if another dialog is open. */
  readonly prompt: (options: PromptOptions) => Promise<string | null>;
  readonly alert: (options: AlertOptions) => Promise<void>;
  readonly choice: <Value extends string>(options: ChoiceOptions<Value>) => Promise<Value | null>;
  /** The open dialog, which the screen has to show. */
  readonly dialogs: ReactNode;
}

/**
 * Asks in a dialog and waits for the answer. While that dialog is open, a second question from the
 * same `useDialogs()` gets the answer for "Cancel" at once.
 */
export function useDialogs(): Dialogs {
  const isOpen = useRef(false);
  const [dialog, setDialog] = useState<ReactNode>(null);

  function ask<Answer>(
    unasked: Answer,
    show: (answer: (value: Answer) => void) => ReactNode,
  ): Promise<Answer> {
    if (isOpen.current) return Promise.resolve(unasked);
    isOpen.current = true;
    return new Promise((resolve) => {
      const answer = (value: Answer) => {
        isOpen.current = false;
        setDialog(null);
        resolve(value);
      };
      setDialog(show(answer));
    });
  }

  return {
    confirm: (options) => ask(false, (answer) => <ConfirmDialog {...options} onAnswer={answer} />),
    prompt: (options) =>
      ask<string | null>(null, (answer) => <PromptDialog {...options} onAnswer={answer} />),
    alert: (options) =>
      ask<void>(undefined, (answer) => <AlertDialog {...options} onAnswer={() => answer()} />),
    choice: <Value extends string>(options: ChoiceOptions<Value>) =>
      ask<Value | null>(null, (answer) => <ChoiceDialog {...options} onAnswer={answer} />),
    dialogs: dialog,
  };
}

interface Answering<Answer> {
  readonly onAnswer: (answer: Answer) => void;
}

function ConfirmDialog({
  title,
  body,
  confirmLabel = 'OK',
  cancelLabel = 'Cancel',
  danger = false,
  typedConfirmation,
  extraAction,
  onAnswer,
}: ConfirmOptions & Answering<boolean>) {
  const [typed, setTyped] = useState('');
  const entry = useRef<HTMLInputElement>(null);
  const isConfirmed =
    typedConfirmation === undefined ||
    typed.trim().toLowerCase() === typedConfirmation.trim().toLowerCase();
  return (
    <Modal title={title} initialFocus={entry} onClose={() => onAnswer(false)}>
      <div>{body}</div>
      {typedConfirmation !== undefined && (
        <FieldShell
          label={
            <>
              Type <strong>{typedConfirmation}</strong> to confirm
            </>
          }
        >
          {(control) => (
            <input
              {...control}
              ref={entry}
              autoComplete="off"
              spellCheck={false}
              value={typed}
              onChange={({ target }) => setTyped(target.value)}
            />
          )}
        </FieldShell>
      )}
      <DialogActions>
        {extraAction && <Button onClick={extraAction.run}>{extraAction.label}</Button>}
        <Button onClick={() => onAnswer(false)}>{cancelLabel}</Button>
        <Button
          kind={danger ? 'destructive' : 'main'}
          disabled={!isConfirmed}
          onClick={() => onAnswer(true)}
        >
          {confirmLabel}
        </Button>
      </DialogActions>
    </Modal>
  );
}

function PromptDialog({
  title,
  label,
  defaultValue = '',
  maxLength,
  confirmLabel = 'OK',
  cancelLabel = 'Cancel',
  onAnswer,
}: PromptOptions & Answering<string | null>) {
  const entry = useRef<HTMLInputElement>(null);
  // Selects the text once and not at each focus. Otherwise it would be selected again whenever the
  // user returns from another window.
  useLayoutEffect(() => {
    if (entry.current === null) return;
    // Selects the text backwards, so that a long name shows its beginning.
    entry.current.setSelectionRange(0, entry.current.value.length, 'backward');
    entry.current.scrollLeft = 0;
  }, []);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    onAnswer(entry.current?.value ?? '');
  };
  return (
    <Modal title={title} initialFocus={entry} onClose={() => onAnswer(null)}>
      <form onSubmit={submit}>
        <FieldShell label={label}>
          {(control) => (
            <input
              {...control}
              ref={entry}
              type="text"
              autoComplete="off"
              maxLength={maxLength}
              defaultValue={defaultValue}
            />
          )}
        </FieldShell>
        <DialogActions>
          <Button onClick={() => onAnswer(null)}>{cancelLabel}</Button>
          <Button kind="main" type="submit">
            {confirmLabel}
          </Button>
        </DialogActions>
      </form>
    </Modal>
  );
}

function AlertDialog({
  title,
  body,
  closeLabel = 'Close',
  onAnswer,
}: AlertOptions & Answering<void>) {
  return (
    <Modal title={title} onClose={onAnswer}>
      <div>{body}</div>
      <DialogActions>
        <Button kind="main" onClick={() => onAnswer()}>
          {closeLabel}
        </Button>
      </DialogActions>
    </Modal>
  );
}

function ChoiceDialog<Value extends string>({
  title,
  body,
  choices,
  onAnswer,
}: ChoiceOptions<Value> & Answering<Value | null>) {
  return (
    <Modal title={title} onClose={() => onAnswer(null)}>
      <div>{body}</div>
      <ChoiceButtons label={title} options={choices} value={null} onCommit={onAnswer} />
      <DialogActions>
        <Button onClick={() => onAnswer(null)}>Cancel</Button>
      </DialogActions>
    </Modal>
  );
}
