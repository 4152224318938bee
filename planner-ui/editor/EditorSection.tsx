import type { ReactNode } from 'react';
import { Card } from '../kit/Card.tsx';
import styles from './EditorSection.module.css';
import { Issues } from './fields/IssueList.tsx';
import { PLAN_SECTION_TITLES, type PlanSectionKey } from './fields/sectionTitles.ts';

interface EditorSectionProps {
  readonly section: PlanSectionKey;
  /** Says what belongs here. */
  readonly hint?: ReactNode;
  /** Further cards of the section. */
  readonly below?: ReactNode;
  readonly children: ReactNode;
}

/** A section of the plan editor: what it asks for, and last what is wrong with it. */
export function EditorSection({ section, hint, below, children }: EditorSectionProps) {
  return (
    <SectionCards>
      <Card title={PLAN_SECTION_TITLES[section]} hint={hint}>
        {children}
        <Issues section={section} />
      </Card>
      {below}
    </SectionCards>
  );
}

/** The cards of a section, one below the other. */
export function SectionCards({ children }: { readonly children: ReactNode }) {
  return <div className={styles['section']}>{children}</div>;
}

/** The buttons that add to a list, under it. */
export function AddButtons({ children }: { readonly children: ReactNode }) {
  return <div className={styles['addButtons']}>{children}</div>;
}
