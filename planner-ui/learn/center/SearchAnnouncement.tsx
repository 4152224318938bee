import { useEffect, useState } from 'react';
import { LiveStatus } from '../../kit/LiveStatus.tsx';

/** Someone who still types should not be interrupted by every letter's results. */
const SEARCH_ANNOUNCE_DELAY_MS = 400;
export const SEARCH_CLEARED_MESSAGE = 'Search ended. Showing every topic.';

/** Tells screen readers what a search has found. The summary is empty while there is no search. */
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
