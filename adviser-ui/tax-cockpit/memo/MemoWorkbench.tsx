import { useState } from 'react';
import { Button } from '#planner-ui/kit/Button.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { FootLine, PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import { useReportBranding } from '#planner-ui/reports/reportBranding.tsx';
import { PlanLine, useOwnedPlan } from '#planner-ui/workspace/PlanLine.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { clientAddress } from '../../library/clientAddress.ts';
import { cockpitAddress } from '../../library/cockpitAddress.ts';
import { useCockpitQuestions } from '../useCockpitQuestions.tsx';
import { MemoDocument } from './MemoDocument.tsx';
import { MemoWordsForm } from './MemoWordsForm.tsx';
import styles from './MemoWorkbench.module.css';
import type { ReadCpaMemo } from './readCpaMemo.ts';
import { SealNote } from './SealNote.tsx';
import { saveMemoPdf } from './saveMemoPdf.ts';
import { useCpaMemo } from './useCpaMemo.ts';

interface MemoWorkbenchProps {
  readonly desktop: DesktopApi;
  readonly read: ReadCpaMemo;
}

/**
 * Shows the memo as it is printed on the left. On the right, the adviser edits the texts of a
 * draft.
 */
export function MemoWorkbench({ desktop, read }: MemoWorkbenchProps) {
  const { clientId, planId } = read.memo;
  const household = clientAddress(clientId);
  const isPlanGone = useOwnedPlan(planId, { address: household }) === null;
  const { dialogs, ...questions } = useCockpitQuestions();
  const screen = useCpaMemo(read.memo, {
    library: desktop.library,
    questions,
    wayBack: isPlanGone ? household : cockpitAddress(planId),
  });
  const { memo, words, notice, setNotice, isBusy } = screen;
  const isDraft = memo.status === 'draft';
  const letterhead = useReportBranding();
  const [isPrinting, setPrinting] = useState(false);
  const print = async () => {
    setPrinting(true);
    const news = await saveMemoPdf(desktop, memo, letterhead?.productName).finally(() =>
      setPrinting(false),
    );
    if (news !== null) setNotice(news);
  };
  return (
    <Workbench
      left="sheet"
      above={
        <PlanLine
          planId={planId}
          client={
            read.clientName === null ? undefined : { name: read.clientName, address: household }
          }
        />
      }
    >
      <Pane
        label="Memo"
        head={
          <div className={styles['head']}>
            <h1>CPA memo</h1>
            <Button small working="Saving…" isWorking={isPrinting} onClick={print}>
              Save as PDF
            </Button>
          </div>
        }
      >
        <MemoDocument
          memo={memo}
          words={words}
          sealed={read.sealed}
          names={read.names}
          letterhead={letterhead}
        />
      </Pane>
      <Pane
        label="Your words"
        isCard
        foot={
          <PaneFoot>
            <NoticeBar
              notice={
                notice !== null && (
                  <>
                    {notice}{' '}
                    {screen.isOutdated && (
                      <Button kind="link" onClick={screen.loadAgain}>
                        Load again
                      </Button>
                    )}
                  </>
                )
              }
              onDismiss={() => setNotice(null)}
            />
            {isDraft && (
              <FootLine
                says={
                  <Button kind="quiet" isWorking={isBusy} onClick={screen.discard}>
                    Discard draft…
                  </Button>
                }
              >
                <Button isWorking={isBusy} onClick={screen.save}>
                  Save
                </Button>
                <Button kind="main" isWorking={isBusy} onClick={screen.finalize}>
                  Finalize…
                </Button>
              </FootLine>
            )}
          </PaneFoot>
        }
      >
        {isDraft && <MemoWordsForm words={words} onChange={screen.setWords} />}
        <SealNote
          memo={memo}
          isJustFinalized={read.memo.status === 'draft'}
          hasChecklist={read.hasChecklist}
        />
      </Pane>
      {dialogs}
    </Workbench>
  );
}
