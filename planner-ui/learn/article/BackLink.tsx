import { Link, useLocation } from 'react-router';

/** Leads back to the screen from which a learn link came, else to all articles. */
export function BackLink() {
  const { learnFrom, learnFromLabel } = (useLocation().state ?? {}) as Readonly<
    Record<string, unknown>
  >;
  // Two slashes would lead off the window's own pages.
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
