import type { ReactNode } from 'react';
import { Link } from 'react-router';

/** A notice that ends with the way to where complete backups are made and restored. */
export function withWayToBackups(sentence: string, way: string): ReactNode {
  return (
    <>
      {sentence} <Link to="/settings#backups">{way}</Link>
    </>
  );
}
