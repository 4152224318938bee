import type { ReactNode } from 'react';
import hidden from '../kit/hidden.module.css';

interface ExternalLinkProps {
  readonly href: string;
  readonly title?: string;
  readonly children: ReactNode;
}

/** A link that opens in the user's own browser. The website does not learn where the link was. */
export function ExternalLink({ href, title, children }: ExternalLinkProps) {
  return (
    <a href={href} title={title} target="_blank" rel="noopener noreferrer">
      {children}
      <span aria-hidden="true"> ↗</span>
      <span className={hidden['hidden']}> (opens in a new tab)</span>
    </a>
  );
}
