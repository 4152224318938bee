import { SectionCards } from '../EditorSection.tsx';
import { Issues } from '../fields/IssueList.tsx';
import { GoalsCard } from './GoalsCard.tsx';
import { HealthcareCard } from './HealthcareCard.tsx';
import { PhasesCard } from './PhasesCard.tsx';
import { SpendingCard } from './SpendingCard.tsx';
import { SpendingPolicyCard } from './SpendingPolicyCard.tsx';

export function SpendingSection() {
  return (
    <SectionCards>
      <SpendingCard />
      <HealthcareCard />
      <GoalsCard />
      <PhasesCard />
      <SpendingPolicyCard />
      <Issues section="spending" />
    </SectionCards>
  );
}
