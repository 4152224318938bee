import { useEffect, useState } from 'react';

/**
 * Tells whether the result of a request is still wanted. It no longer is after a newer request has
 * begun, after a call of `invalidate`, or when the screen is gone.
 */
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
