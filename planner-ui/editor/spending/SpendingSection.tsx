import { Issues } from '../fields/IssueList.tsx';
import { GoalsCard } from './GoalsCard.tsx';
import { HealthcareCard } from './HealthcareCard.tsx';
import { PhasesCard } from './PhasesCard.tsx';
import { SpendingCard } from './SpendingCard.tsx';
import { SpendingPolicyCard } from './SpendingPolicyCard.tsx';
import styles from './SpendingSection.module.css';

export function SpendingSection() {
  return (
    <div className={styles['section']}>
      <SpendingCard />
      <HealthcareCard />
      <GoalsCard />
      <PhasesCard />
      <SpendingPolicyCard />
      <Issues section="spending" />
    </div>
  );
}
