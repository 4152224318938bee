import type { ReactNode } from 'react';
import { type ControlProps, FieldShell } from '../kit/FieldShell.tsx';
import { useOnLeave } from '../kit/useOnLeave.ts';
import { useLocalText } from './useLocalText.ts';

interface TextControlProps extends ControlProps {
  readonly value: string;
  readonly onFocus: () => void;
  readonly onChange: (event: { readonly target: { readonly value: string } }) => void;
  readonly onBlur: () => void;
}

interface KeptTextProps {
  readonly label: string;
  readonly value: string;
  readonly onKeep: (text: string) => void;
  readonly children: (control: TextControlProps) => ReactNode;
}

/**
 * A field whose text is stored when the field loses the focus, and also when the user leaves the
 * page or closes the program.
 */
export function KeptText({ label, value, onKeep, children }: KeptTextProps) {
  const { text, setText, setFocused } = useLocalText(value);
  const keep = () => {
    if (text !== value) onKeep(text);
  };
  useOnLeave(keep);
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
