import type { ReactNode } from 'react';
import { Issues } from '../form/IssueList.tsx';
import { Card, Cards } from '../kit/Card.tsx';
import type { PlanSection } from '../planFields/sectionOfPath.ts';
import { usePlanPage } from '../routes/pages.tsx';
import styles from './EditorSection.module.css';

interface EditorSectionProps {
  readonly section: PlanSection;
  /** An explanation below the title. */
  readonly hint?: ReactNode;
  /** Further cards of the section. */
  readonly below?: ReactNode;
  readonly children: ReactNode;
}

/** A section of the plan editor: a card with its fields and the list of its issues. */
export function EditorSection({ section, hint, below, children }: EditorSectionProps) {
  const title = usePlanPage(section)?.title ?? section;
  return (
    <Cards>
      <Card title={title} hint={hint}>
        {children}
        <Issues section={section} />
      </Card>
      {below}
    </Cards>
  );
}

/** The buttons below a list or form. */
export function AddButtons({ children }: { readonly children: ReactNode }) {
  return <div className={styles['addButtons']}>{children}</div>;
}
