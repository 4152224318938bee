import { Link, useLocation } from 'react-router';

/** Links back to the page from which a `LearnLink` was followed, or else to the Learning Center. */
export function BackLink() {
  const { learnFrom, learnFromLabel } = (useLocation().state ?? {}) as Readonly<
    Record<string, unknown>
  >;
  // An address that begins with two slashes would lead to another website.
  const isOwnPath = typeof learnFrom === 'string' && /^\/(?!\/)/.test(learnFrom);
  return (
    <p>
      {isOwnPath ? (
        <Link to={learnFrom}>
          ← Back{typeof learnFromLabel === 'string' && ` to ${learnFromLabel}`}
        </Link>
      ) : (
        <Link to="/learn">← Learning Center</Link>
      )}
    </p>
  );
}
