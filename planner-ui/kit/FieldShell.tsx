import { type FocusEvent, type ReactNode, useId } from 'react';
import { describedBy } from './describedBy.ts';
import styles from './FieldShell.module.css';

/** The properties of a field, whatever it edits. */
export interface FieldProps {
  readonly label: string;
  /** Stands after the label, for what a label cannot say. */
  readonly tip?: ReactNode;
  /**
   * The path of the edited value in the plan. The control has it as `data-path`, by which it can be
   * found.
   */
  readonly path?: string | undefined;
  readonly error?: string | null;
  /** A remark on the field, such as what became of an entry that was not kept. */
  readonly note?: string | null;
  /** A warning about a value that is accepted nevertheless. */
  readonly warning?: string | null;
  /** Ids of further elements that describe the control. */
  readonly describedBy?: string | undefined;
  /** Takes the whole row where fields stand side by side. */
  readonly wide?: boolean;
  /** Puts the label to the left of the control, and reserves no line for messages. */
  readonly inline?: boolean;
}

interface FieldShellProps extends Omit<FieldProps, 'label'> {
  readonly label: ReactNode;
  /** A mark such as "$", which screen readers leave out. */
  readonly unitBefore?: string | undefined;
  readonly unitAfter?: string | undefined;
  /** Buttons at the end of the field, such as one that calculates its value. */
  readonly action?: ReactNode;
  readonly children: (control: ControlProps) => ReactNode;
}

/** The properties that a `FieldShell` passes to the native control inside it. */
export interface ControlProps {
  readonly id: string;
  readonly className: string | undefined;
  readonly 'aria-invalid': boolean;
  readonly 'aria-describedby': string | undefined;
  readonly 'data-path': string | undefined;
}

/** The frame of a field: label, control with its unit, and below it at most one message. */
export function FieldShell(props: FieldShellProps) {
  const { label, tip, path, wide, inline, unitBefore, unitAfter, action, children } = props;
  const id = useId();
  const unitId = `${id}-unit`;
  const messageId = `${id}-message`;
  const message = shownMessage(props);
  const messageLine = message && <p id={messageId}>{message.text}</p>;
  const isInvalid = message?.kind === 'error';
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the element only watches the focus of its field
    <div
      className={styles['field']}
      data-message={message?.kind}
      data-wide={wide}
      data-inline={inline}
      onFocus={keepMessageHeights}
      onBlur={freeMessageHeights}
    >
      <div className={styles['head']}>
        <label className={styles['label']} htmlFor={id}>
          {label}
        </label>
        {tip}
      </div>
      <div className={styles['frame']}>
        {unitBefore && (
          <span className={styles['unit']} aria-hidden="true">
            {unitBefore}
          </span>
        )}
        {children({
          id,
          className: styles['control'],
          'aria-invalid': isInvalid,
          'aria-describedby': describedBy(
            unitAfter && unitId,
            props.describedBy,
            message && messageId,
          ),
          'data-path': path,
        })}
        {unitAfter && (
          <span className={styles['unit']} id={unitId}>
            {unitAfter}
          </span>
        )}
        {action && <span className={styles['action']}>{action}</span>}
      </div>
      <div className={styles['message']}>
        {isInvalid && messageLine}
        {/* This element stays in the page even while empty: screen readers announce only changes
            to elements that are already there. */}
        <div role="status">{!isInvalid && messageLine}</div>
      </div>
    </div>
  );
}

/**
 * Fixes the height of the messages of this field and those beside it, so that a message that
 * changes while the user types does not move the page.
 */
function keepMessageHeights({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>): void {
  if (currentTarget.contains(relatedTarget)) return;
  for (const message of messagesAround(currentTarget)) {
    const { style, scrollHeight, offsetHeight } = message;
    // A message that covered part of the page makes room for itself now. The transition delays this
    // by 0.3 seconds, so that a button that is being clicked does not move away.
    style.transition = scrollHeight > offsetHeight ? '' : 'none';
    style.setProperty('--message-h', `${scrollHeight}px`);
  }
}

function freeMessageHeights({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>): void {
  if (currentTarget.contains(relatedTarget)) return;
  for (const { style } of messagesAround(currentTarget)) {
    style.transition = '';
    style.removeProperty('--message-h');
  }
}

function messagesAround(field: HTMLElement): Iterable<HTMLElement> {
  return (field.parentElement ?? field).querySelectorAll(`.${styles['message']}`);
}

function shownMessage({ error, note, warning }: Omit<FieldProps, 'label'>) {
  if (error) return { kind: 'error', text: error };
  if (note) return { kind: 'note', text: note };
  if (warning) return { kind: 'warning', text: warning };
  return null;
}
