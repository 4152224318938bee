import { type ReactNode, useState } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { countOf } from '../explain/countOf.ts';
import { enteredBalanceSheet } from '../household-map/enteredTotals.ts';
import { Button } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import { NoticeBar } from '../kit/NoticeBar.tsx';
import { ReviewChecklist } from '../kit/ReviewChecklist.tsx';
import { TakesFocus } from '../kit/TakesFocus.tsx';
import styles from './ImportPage.module.css';
import type { ImportDraft } from './importDraft.ts';
import { downloadReport } from './importReport.ts';
import { StepMessage } from './StepMessage.tsx';
import type { ImportFlow } from './useImportDraft.ts';

interface DraftStepProps {
  readonly draft: ImportDraft;
  readonly flow: ImportFlow;
  /** A control for changing the data that the draft is made of. */
  readonly change: ReactNode;
}

/** Shows the imported data for review, before it becomes a plan. */
export function DraftStep({ draft, flow, change }: DraftStepProps) {
  const [notice, setNotice] = useState<string | null>(null);
  const { plan, review, source } = draft;
  return (
    <>
      <TakesFocus>
        <Card
          title="Draft plan"
          answer={whatCameIn(plan)}
          action={
            <div className={styles['buttons']}>
              <Button onClick={async () => setNotice(await downloadReport(draft))}>
                Save report
              </Button>
              <Button kind="main" onClick={() => flow.saveAndOpen(draft)}>
                Save and open
              </Button>
            </div>
          }
        >
          <div className={styles['steps']}>
            <p className={styles['origin']}>
              From {source.file}. {change}
            </p>
            <StepMessage message={flow.message} />
            <NoticeBar notice={notice} onDismiss={() => setNotice(null)} />
          </div>
        </Card>
      </TakesFocus>
      <ReviewChecklist items={review} />
    </>
  );
}

/** "2 accounts, $508,590" */
function whatCameIn({ accounts, incomes }: Plan): string {
  const { netWorth } = enteredBalanceSheet(accounts);
  const parts = [
    accounts.length > 0 && `${countOf(accounts.length, 'account')}, ${fmtMoney(netWorth)}`,
    incomes.length > 0 && countOf(incomes.length, 'income'),
  ];
  return parts.filter(Boolean).join(', ') || 'Your household';
}
