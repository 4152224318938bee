import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';
import styles from './OffboardingScreen.module.css';

interface TypedTextProps {
  readonly label: string;
  /** The text to type, shown above the field. */
  readonly text: string;
  readonly value: string;
  readonly onType: (value: string) => void;
}

/** A field in which the user has to copy a text, so that nobody continues by mistake. */
export function TypedText({ label, text, value, onType }: TypedTextProps) {
  return (
    <FieldShell
      label={
        <>
          {label} <span className={styles['text']}>{text}</span>
        </>
      }
      warning={differenceOf(value, text)}
    >
      {(control) => (
        <input
          {...control}
          type="text"
          value={value}
          maxLength={120}
          autoComplete="off"
          spellCheck={false}
          onChange={({ target }) => onType(target.value)}
        />
      )}
    </FieldShell>
  );
}

/** Says what is wrong as soon as `value` can no longer become `text`. Null until then. */
function differenceOf(value: string, text: string): string | null {
  if (text.startsWith(value)) return null;
  return text.toLowerCase().startsWith(value.toLowerCase())
    ? 'Capital and small letters count.'
    : 'This differs from the text above.';
}
