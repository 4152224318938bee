/*
 * Stacks the editor cards for a plan's strategies, with the issues of the `strategy` section last.
 * It hands no plan down: `WithdrawalsCard`, for one, reads and updates the plan through `usePlan`.
 */
import { Issues } from '../../form/IssueList.tsx';
import { Cards } from '../../kit/Card.tsx';
import { RetirementActionsEditor } from '../retirement-actions/RetirementActionsEditor.tsx';
import { DeductionsCard } from './DeductionsCard.tsx';
import { NamedActionsCard } from './NamedActionsCard.tsx';
import { RothConversionCard } from './RothConversionCard.tsx';
import { WithdrawalsCard } from './WithdrawalsCard.tsx';

export function StrategySection() {
  return (
    <Cards>
      <WithdrawalsCard />
      <RothConversionCard />
      <DeductionsCard />
      <NamedActionsCard />
      <RetirementActionsEditor />
      <Issues section="strategy" />
    </Cards>
  );
}
