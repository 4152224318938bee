import { useState } from 'react';

/**
 * Returns the value, or the last one before it was removed. If the user clears a field and then
 * types a new entry, the other parts of the old value can thus be kept.
 */
export function useLastSet<Value extends object>(value: Value | null | undefined) {
  const [last, setLast] = useState(value);
  if (value && value !== last) setLast(value);
  return value ?? last;
}
