import { useEffect, useEffectEvent } from 'react';

/** Runs `store` when the component is removed, and when the window closes or loads anew. */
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
