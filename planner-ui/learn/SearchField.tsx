import type { RefObject } from 'react';
import styles from './SearchField.module.css';

interface SearchFieldProps {
  readonly ref: RefObject<HTMLInputElement | null>;
  /** Read out, not shown. */
  readonly label: string;
  readonly hint: string;
  readonly text: string;
  readonly onChange: (text: string) => void;
}

export function SearchField({ ref, label, hint, text, onChange }: SearchFieldProps) {
  return (
    <search className={styles['search']}>
      <input
        ref={ref}
        type="search"
        autoComplete="off"
        aria-label={label}
        placeholder={hint}
        value={text}
        onChange={({ target }) => onChange(target.value)}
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
