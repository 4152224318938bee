import { useEffect, useRef, useState } from 'react';
import { Button } from './Button.tsx';
import styles from './CopyButton.module.css';

interface CopyButtonProps {
  readonly label: string;
  readonly copiedLabel: string;
  /** Asked for the text when it is copied. */
  readonly text: () => string;
  readonly fallbackLabel?: string;
}

const COPIED_SHOWN_MS = 2_500;

/** The person only has to copy. One function, or each redraw would take the focus here again. */
const selectAll = (area: HTMLTextAreaElement | null) => area?.select();

export function CopyButton({
  label,
  copiedLabel,
  text,
  fallbackLabel = 'Copy this text manually',
}: CopyButtonProps) {
  const [isCopied, setCopied] = useState(false);
  /** The text, where the clipboard does not take it. */
  const [uncopied, setUncopied] = useState<string | null>(null);
  const timer = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const copy = async () => {
    const copied = text();
    try {
      await navigator.clipboard.writeText(copied);
    } catch {
      clearTimeout(timer.current);
      setCopied(false);
      setUncopied(copied);
      return;
    }
    setUncopied(null);
    setCopied(true);
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setCopied(false), COPIED_SHOWN_MS);
  };

  const caption = isCopied ? copiedLabel : label;
  return (
    <>
      <Button small onClick={copy}>
        {uncopied === null ? caption : 'Clipboard unavailable: copy manually'}
      </Button>
      {uncopied !== null && (
        <textarea
          ref={selectAll}
          className={styles['fallback']}
          aria-label={fallbackLabel}
          readOnly
          rows={4}
          value={uncopied}
          onFocus={(event) => event.target.select()}
        />
      )}
    </>
  );
}
