import { useState } from 'react';

interface LocalText {
  readonly text: string;
  readonly setText: (text: string) => void;
  readonly setFocused: (isFocused: boolean) => void;
}

/** The text of a field: while it has the focus, what someone types stays as typed. */
export function useLocalText(formatted: string): LocalText {
  const [state, setState] = useState({ text: formatted, formatted, isFocused: false });
  if (state.formatted !== formatted) {
    setState({ ...state, formatted, text: state.isFocused ? state.text : formatted });
  }
  return {
    text: state.text,
    setText: (text) => setState((latest) => ({ ...latest, text })),
    setFocused: (isFocused) => setState((latest) => ({ ...latest, isFocused })),
  };
}
