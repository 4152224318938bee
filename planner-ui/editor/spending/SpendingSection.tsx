/*
 * Stacks the cards for spending, with the notice about a newly adopted amount first and the
 * section's issues last. It hands no plan down: `SpendingCard`, `PhasesCard` and
 * `SpendingPolicyCard` fetch it through `usePlan`.
 */
import { Issues } from '../../form/IssueList.tsx';
import { Cards } from '../../kit/Card.tsx';
import { GoalsCard } from './GoalsCard.tsx';
import { HealthcareCard } from './HealthcareCard.tsx';
import { PhasesCard } from './PhasesCard.tsx';
import { SolvedSpendingNotice } from './SolvedSpendingNotice.tsx';
import { SpendingCard } from './SpendingCard.tsx';
import { SpendingPolicyCard } from './SpendingPolicyCard.tsx';

export function SpendingSection() {
  return (
    <Cards>
      <SolvedSpendingNotice />
      <SpendingCard />
      <HealthcareCard />
      <GoalsCard />
      <PhasesCard />
      <SpendingPolicyCard />
      <Issues section="spending" />
    </Cards>
  );
}
