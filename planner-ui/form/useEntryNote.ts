import { useState } from 'react';

/** What a field says of an entry that it did not keep. It goes as soon as the field shows another value. */
export function useEntryNote(shown: string) {
  const [state, setState] = useState<{ note: string | null; shown: string }>({ note: null, shown });
  const setNote = (note: string | null, shownWithIt = shown) =>
    setState({ note, shown: shownWithIt });
  return [state.shown === shown ? state.note : null, setNote] as const;
}
