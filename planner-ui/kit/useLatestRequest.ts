import { useEffect, useState } from 'react';

/**
 * Tells whether the result of a request is still wanted. It is not once a newer request has begun,
 * `invalidate` was called, or the screen is gone.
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
