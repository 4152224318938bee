import type { ReactNode } from 'react';
import { Link } from 'react-router';

/**
 * Adds a link to the place where complete backups are made and restored. `way` is the text of the
 * link.
 */
export function withWayToBackups(sentence: string, way: string): ReactNode {
  return (
    <>
      {sentence} <Link to="/settings#backups">{way}</Link>
    </>
  );
}
