import { FieldShell } from '../kit/FieldShell.tsx';
import { notKeptNote } from '../planFields/fieldBounds.ts';
import { afterPress } from './afterPress.ts';
import { type PlanFieldProps, useShellProps } from './fieldHelp.tsx';
import { useEntryNote } from './useEntryNote.ts';
import { useLocalText } from './useLocalText.ts';

interface DateFieldProps extends PlanFieldProps {
  /** As YYYY-MM-DD, or empty. */
  readonly value: string;
  readonly disabled?: boolean;
  readonly warning?: string | null;
  readonly onCommit: (value: string) => void;
}

const FIRST_YEAR = 1900;

export function DateField({ value, disabled, onCommit, ...field }: DateFieldProps) {
  const shown = capIsoDateYear(value);
  const { text, setText, setFocused } = useLocalText(shown);
  const [note, setNote] = useEntryNote(shown);

  const takeEntry = (entry: string) => {
    setText(entry);
    setNote(null);
    if (!isBeforeFirstYear(entry)) onCommit(entry);
  };

  const leave = () => {
    setFocused(false);
    if (!isBeforeFirstYear(text)) return;
    afterPress(() => setNote(notKeptNote(String(yearOf(text)), 'low', { min: FIRST_YEAR })));
    setText(shown);
  };

  return (
    <FieldShell {...useShellProps(field)} note={note}>
      {(control) => (
        <input
          {...control}
          type="date"
          min={`${FIRST_YEAR}-01-01`}
          max="9999-12-31"
          value={text}
          disabled={disabled}
          onFocus={() => setFocused(true)}
          onChange={({ target }) => takeEntry(capIsoDateYear(target.value))}
          onBlur={leave}
        />
      )}
    </FieldShell>
  );
}

const yearOf = (date: string) => Number.parseInt(date, 10);

/** Also true for a date whose year is still being typed: 1962 begins as the year 1. */
const isBeforeFirstYear = (date: string) => yearOf(date) < FIRST_YEAR;

/**
 * Keeps the last four digits of a longer year. While a date is typed, the browser does the same,
 * because the input has a `max`.
 */
export function capIsoDateYear(date: string): string {
  return date.replace(/^\d+(\d{4}-\d{2}-\d{2})$/, '$1');
}
