import { useEffect, useEffectEvent } from 'react';

/** Runs `store` when the user leaves the page, even by closing the program. */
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
