import { Issues } from '../fields/IssueList.tsx';
import { RetirementActionsEditor } from '../retirement-actions/RetirementActionsEditor.tsx';
import { DeductionsCard } from './DeductionsCard.tsx';
import { NamedActionsCard } from './NamedActionsCard.tsx';
import { RothConversionCard } from './RothConversionCard.tsx';
import styles from './StrategySection.module.css';
import { WithdrawalsCard } from './WithdrawalsCard.tsx';

export function StrategySection() {
  return (
    <div className={styles['section']}>
      <WithdrawalsCard />
      <RothConversionCard />
      <DeductionsCard />
      <NamedActionsCard />
      <RetirementActionsEditor />
      <Issues section="strategy" />
    </div>
  );
}
