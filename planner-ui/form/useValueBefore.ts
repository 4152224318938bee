import { useRef } from 'react';

/**
 * The value to go back to when an entry is not kept. The current value would be wrong, because a
 * part of the entry may have been committed: 1 on the way to 14.
 */
export function useValueBefore(value: number | null) {
  const before = useRef(value);
  return {
    valueBefore: before,
    noteEntry: (entry: string, textBefore: string) => {
      const isSameEntry = entry.startsWith(textBefore) || textBefore.startsWith(entry);
      if (!isSameEntry) before.current = value;
    },
  };
}
