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

/** Leads to another page of the open plan, once there is one. */
export function SectionLink({ section, children, ...link }: SectionLinkProps) {
  const { plan } = usePlan();
  if (!usePlanPage(section)) return children;
  return (
    <Link to={`/plan/${plan.id}/${section}`} {...link}>
      {children}
    </Link>
  );
}
