import { Issues } from '../../form/IssueList.tsx';
import { SectionCards } from '../EditorSection.tsx';
import { RetirementActionsEditor } from '../retirement-actions/RetirementActionsEditor.tsx';
import { DeductionsCard } from './DeductionsCard.tsx';
import { NamedActionsCard } from './NamedActionsCard.tsx';
import { RothConversionCard } from './RothConversionCard.tsx';
import { WithdrawalsCard } from './WithdrawalsCard.tsx';

export function StrategySection() {
  return (
    <SectionCards>
      <WithdrawalsCard />
      <RothConversionCard />
      <DeductionsCard />
      <NamedActionsCard />
      <RetirementActionsEditor />
      <Issues section="strategy" />
    </SectionCards>
  );
}
