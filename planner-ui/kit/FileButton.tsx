import { type ComponentProps, useRef } from 'react';
import { Button } from './Button.tsx';

interface FileButtonProps extends Omit<ComponentProps<typeof Button>, 'onClick'> {
  /** The kinds of file to choose from, as a file field takes them. */
  readonly accept: string;
  readonly onFile: (file: File) => void;
}

/** Asks for one file. */
export function FileButton({ accept, onFile, ...button }: FileButtonProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button {...button} onClick={() => chooser.current?.click()} />
      <input
        ref={chooser}
        type="file"
        hidden
        accept={accept}
        onChange={({ target }) => {
          const file = target.files?.[0];
          // Else choosing the same file again would change nothing.
          target.value = '';
          if (file) onFile(file);
        }}
      />
    </>
  );
}
