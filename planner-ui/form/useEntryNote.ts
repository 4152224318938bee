import { useState } from 'react';

/** The note about an entry that was not kept. It disappears once the field's value changes. */
export function useEntryNote(shown: string) {
  const [state, setState] = useState<{ note: string | null; shown: string }>({ note: null, shown });
  const setNote = (note: string | null, shownWithIt = shown) =>
    setState({ note, shown: shownWithIt });
  return [state.shown === shown ? state.note : null, setNote] as const;
}
