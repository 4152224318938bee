import { useState } from 'react';

/**
 * Returns the value, or the last one before it was removed. People who clear a field mostly type a
 * new entry next, and the rest of the old value is then still there.
 */
export function useLastSet<Value extends object>(value: Value | null | undefined) {
  const [last, setLast] = useState(value);
  if (value && value !== last) setLast(value);
  return value ?? last;
}
