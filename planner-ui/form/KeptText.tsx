import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { type ControlProps, FieldShell } from '../kit/FieldShell.tsx';
import { useOnLeave } from '../kit/useOnLeave.ts';
import { useLocalText } from './useLocalText.ts';

interface TextControlProps extends ControlProps {
  readonly value: string;
  readonly onFocus: () => void;
  readonly onChange: (event: { readonly target: { readonly value: string } }) => void;
  readonly onBlur: () => void;
}

/** How long typing has to pause for the text to be stored. */
const TYPING_PAUSE_MS = 400;

interface KeptTextProps {
  readonly label: string;
  readonly value: string;
  /** Whether the text is also stored when typing pauses, so that a crash costs little of it. */
  readonly keepsWhileTyping?: boolean;
  readonly onKeep: (text: string) => void;
  readonly children: (control: TextControlProps) => ReactNode;
}

/**
 * A field whose text is stored when the field loses the focus, and also when the user leaves the
 * page or closes the program.
 */
export function KeptText({
  label,
  value,
  keepsWhileTyping = false,
  onKeep,
  children,
}: KeptTextProps) {
  const { text, setText, setFocused } = useLocalText(value);
  const keep = () => {
    if (text !== value) onKeep(text);
  };
  useOnLeave(keep);
  const keepTyped = useEffectEvent(keep);
  useEffect(() => {
    if (!keepsWhileTyping || text === value) return;
    const timer = setTimeout(() => keepTyped(), TYPING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [keepsWhileTyping, text, value]);
  return (
    <FieldShell label={label}>
      {(control) =>
        children({
          ...control,
          value: text,
          onFocus: () => setFocused(true),
          onChange: ({ target }) => setText(target.value),
          onBlur: () => {
            setFocused(false);
            keep();
          },
        })
      }
    </FieldShell>
  );
}
