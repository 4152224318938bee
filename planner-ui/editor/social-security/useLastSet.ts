import { useState } from 'react';

/** The value, or the one before it was removed: whoever empties a field is mostly about to type another. */
export function useLastSet<Value extends object>(value: Value | null | undefined) {
  const [last, setLast] = useState(value);
  if (value && value !== last) setLast(value);
  return value ?? last;
}
