import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';
import styles from './OffboardingScreen.module.css';

interface TypedTextProps {
  readonly label: string;
  /** Shown above the field, as it has to be typed. */
  readonly text: string;
  readonly value: string;
  readonly onType: (value: string) => void;
}

/** Something that a person types off, so that nobody goes on by mistake. */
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

/** As soon as it can no longer become the text. */
function differenceOf(value: string, text: string): string | null {
  if (text.startsWith(value)) return null;
  return text.toLowerCase().startsWith(value.toLowerCase())
    ? 'Capital and small letters count.'
    : 'This differs from the text above.';
}
