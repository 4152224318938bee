import { useEffect, useEffectEvent } from 'react';

/** For what has to be stored when a page is left, also where that is by closing the program. */
export function useOnLeave(store: () => void): void {
  const leave = useEffectEvent(store);
  useEffect(() => {
    const left = () => leave();
    addEventListener('pagehide', left);
    return () => {
      removeEventListener('pagehide', left);
      left();
    };
  }, []);
}
