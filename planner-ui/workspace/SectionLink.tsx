import type { ReactNode } from 'react';
import { Link } from 'react-router';
import type { PlanSectionKey } from '../editor/fields/sectionTitles.ts';
import { usePlan } from '../form/planContext.ts';
import { hasScreen } from '../routes/planScreens.ts';

interface SectionLinkProps {
  readonly section: PlanSectionKey;
  readonly title?: string | undefined;
  readonly 'aria-label'?: string | undefined;
  readonly children: ReactNode;
}

/** Leads to another section of the open plan, once that has a screen. */
export function SectionLink({ section, children, ...link }: SectionLinkProps) {
  const { plan } = usePlan();
  if (!hasScreen(section)) return children;
  return (
    <Link to={`/plan/${plan.id}/${section}`} {...link}>
      {children}
    </Link>
  );
}
