import { useEffect, useEffectEvent, useState } from 'react';

/**
 * Passes a file that is dropped on the page to `onFile`. Returns whether one hovers over the page.
 */
export function useDroppedFile(onFile: (file: File) => void): boolean {
  const [isHovering, setHovering] = useState(false);
  const take = useEffectEvent(onFile);

  useEffect(() => {
    const hover = (event: DragEvent) => {
      // Otherwise the browser would leave the planner and show the dropped file.
      event.preventDefault();
      const isWelcome = holdsFile(event) && !isDialogOpen();
      if (event.dataTransfer) event.dataTransfer.dropEffect = isWelcome ? 'copy' : 'none';
      setHovering(isWelcome);
    };
    const leave = ({ relatedTarget }: DragEvent) => {
      // The event also occurs between two elements. Only without a `relatedTarget` has the pointer
      // left the window.
      if (relatedTarget === null) setHovering(false);
    };
    const drop = (event: DragEvent) => {
      event.preventDefault();
      setHovering(false);
      const file = event.dataTransfer?.files[0];
      if (file && !isDialogOpen()) take(file);
    };
    const listeners = new AbortController();
    const { signal } = listeners;
    window.addEventListener('dragover', hover, { signal });
    window.addEventListener('dragleave', leave, { signal });
    window.addEventListener('drop', drop, { signal });
    return () => listeners.abort();
  }, []);
  return isHovering;
}

function holdsFile({ dataTransfer }: DragEvent): boolean {
  return dataTransfer?.types.includes('Files') ?? false;
}

/**
 * While a dialog is open, the page behind it accepts no files. The lock screen is a dialog, too.
 */
function isDialogOpen(): boolean {
  return document.querySelector('dialog:modal') !== null;
}
