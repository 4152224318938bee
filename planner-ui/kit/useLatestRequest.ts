import { useEffect, useState } from 'react';

/** Tells a screen whether an answer is still wanted: nothing newer was asked, and the screen is there. */
export function useLatestRequest() {
  const [guard] = useState(latestRequest);
  useEffect(() => guard.invalidate, [guard]);
  return guard;
}

function latestRequest() {
  let generation = 0;
  return {
    begin(): () => boolean {
      generation += 1;
      const own = generation;
      return () => own === generation;
    },
    invalidate(): void {
      generation += 1;
    },
  };
}
