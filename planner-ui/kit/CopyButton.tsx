import { useEffect, useRef, useState } from 'react';
import { Button } from './Button.tsx';
import styles from './CopyButton.module.css';

interface CopyButtonProps {
  readonly label: string;
  readonly copiedLabel: string;
  /** Returns the text to copy. Called each time the button is pressed. */
  readonly text: () => string;
  readonly fallbackLabel?: string;
}

const COPIED_SHOWN_MS = 2_500;

/**
 * Selects the text, so that the user only has to copy it. This function must stay outside the
 * component: React calls a new `ref` function after each render, which would take the focus back
 * each time.
 */
const selectAll = (area: HTMLTextAreaElement | null) => area?.select();

export function CopyButton({
  label,
  copiedLabel,
  text,
  fallbackLabel = 'Copy this text manually',
}: CopyButtonProps) {
  const [isCopied, setCopied] = useState(false);
  /** The text to copy by hand, because the clipboard has refused it. Otherwise null. */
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
