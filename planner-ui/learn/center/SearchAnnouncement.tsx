import { useEffect, useState } from 'react';
import { LiveStatus } from '../../kit/LiveStatus.tsx';

/**
 * Waits for a pause in typing, so that screen readers do not announce results after every letter.
 */
const SEARCH_ANNOUNCE_DELAY_MS = 400;
export const SEARCH_CLEARED_MESSAGE = 'Search ended. Showing every topic.';

/** Announces the result of a search to screen readers. `summary` is empty if there is no search. */
export function SearchAnnouncement({ summary }: { readonly summary: string }) {
  const [message, setMessage] = useState('');
  useEffect(() => {
    if (summary === '') {
      setMessage((last) => (last === '' ? '' : SEARCH_CLEARED_MESSAGE));
      return;
    }
    const timer = setTimeout(() => setMessage(summary), SEARCH_ANNOUNCE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [summary]);
  return <LiveStatus message={message} />;
}
