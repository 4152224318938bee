import { useState } from 'react';

interface LocalText {
  readonly text: string;
  readonly setText: (text: string) => void;
  readonly setFocused: (isFocused: boolean) => void;
}

/** A field's text. It follows `formatted`, but stays as typed while the field has the focus. */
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
