import type { ReactNode } from 'react';
import { useLocation } from 'react-router';

interface JumpLinkProps {
  /** The id of the element to jump to. */
  readonly to: string;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/**
 * A link to an element of the same page. Its address repeats the page's own, because the served
 * page has a `<base>`: a bare `#id` would open the start page instead.
 */
export function JumpLink({ to, ...link }: JumpLinkProps) {
  const { pathname, search } = useLocation();
  return <a {...link} href={`${pathname}${search}#${to}`} />;
}
