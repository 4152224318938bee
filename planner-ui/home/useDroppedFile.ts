import { useEffect, useEffectEvent, useState } from 'react';

/** Takes a file that is dropped anywhere on the window, and tells whether one hovers over it. */
export function useDroppedFile(onFile: (file: File) => void): boolean {
  const [isHovering, setHovering] = useState(false);
  const take = useEffectEvent(onFile);

  useEffect(() => {
    const hover = (event: DragEvent) => {
      // Else the browser would leave the planner to show what is dropped.
      event.preventDefault();
      const isWelcome = holdsFile(event) && !isDialogOpen();
      if (event.dataTransfer) event.dataTransfer.dropEffect = isWelcome ? 'copy' : 'none';
      setHovering(isWelcome);
    };
    const leave = ({ relatedTarget }: DragEvent) => {
      // Leaving one element for the next is no leaving of the window.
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

/** The lock is one too. The page behind it takes nothing. */
function isDialogOpen(): boolean {
  return document.querySelector('dialog:modal') !== null;
}
