import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { usePlan } from '../form/planContext.ts';
import { usePlanPage } from '../routes/pages.tsx';

interface SectionLinkProps {
  /** The address of a page of the plan. */
  readonly section: string;
  readonly title?: string | undefined;
  readonly 'aria-label'?: string | undefined;
  readonly children: ReactNode;
}

/** A link to another page of the open plan. Shows only its text if there is no such page. */
export function SectionLink({ section, children, ...link }: SectionLinkProps) {
  const { plan } = usePlan();
  if (!usePlanPage(section)) return children;
  return (
    <Link to={`/plan/${plan.id}/${section}`} {...link}>
      {children}
    </Link>
  );
}
