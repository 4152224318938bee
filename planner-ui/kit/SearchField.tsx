import type { RefObject } from 'react';
import styles from './SearchField.module.css';

interface SearchFieldProps {
  readonly ref: RefObject<HTMLInputElement | null>;
  /** Read out, not shown. */
  readonly label: string;
  readonly hint: string;
  /** For the head of a list: a smaller field with a magnifier. */
  readonly small?: boolean;
  readonly text: string;
  /** `event` is the input event. It is missing if the "Clear search" button emptied the field. */
  readonly onChange: (text: string, event?: Event) => void;
}

export function SearchField({ ref, label, hint, small = false, text, onChange }: SearchFieldProps) {
  return (
    <search className={styles['search']} data-small={small}>
      {small && <SearchIcon />}
      <input
        ref={ref}
        type="search"
        autoComplete="off"
        aria-label={label}
        placeholder={hint}
        value={text}
        onChange={({ target, nativeEvent }) => onChange(target.value, nativeEvent)}
      />
      {text !== '' && (
        <button
          type="button"
          aria-label="Clear search"
          onClick={() => {
            onChange('');
            ref.current?.focus();
          }}
        >
          ×
        </button>
      )}
    </search>
  );
}

function SearchIcon() {
  return (
    <svg viewBox="0 0 16 16" aria-hidden="true">
      <circle cx="7" cy="7" r="4.5" />
      <path d="M10.5 10.5 14 14" />
    </svg>
  );
}
