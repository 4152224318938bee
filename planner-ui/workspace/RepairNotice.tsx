import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import { usePlan } from '../form/planContext.ts';
import { Button } from '../kit/Button.tsx';
import { Notice } from '../kit/Notice.tsx';
import { usePlanRepairs } from './PlanProvider.tsx';
import { planRepairMessage } from './planRepairMessage.ts';

export const PLAN_REPAIR_NOTICE_TITLE = 'This plan was brought up to date.';
export const PLAN_REPAIR_NOTICE_DISMISS = 'Got it';

export function planRepairNoticeIntro(repairs: readonly PlanRepair[]): string {
  const entries = repairs.length === 1 ? 'One entry was' : `${repairs.length} entries were`;
  return `${entries} stored in a way that is no longer used, and changed when the plan was opened:`;
}

/** Tells which repairs were made when the plan was read, until the user dismisses the notice. */
export function PlanRepairNotice() {
  const { plan } = usePlan();
  const { repairs, dismiss } = usePlanRepairs();
  return (
    <div role="status">
      {repairs.length > 0 && (
        <Notice
          kind="warn"
          action={
            <Button small onClick={dismiss}>
              {PLAN_REPAIR_NOTICE_DISMISS}
            </Button>
          }
        >
          <strong>{PLAN_REPAIR_NOTICE_TITLE}</strong> {planRepairNoticeIntro(repairs)}
          <ul>
            {repairs.map((repair, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two accounts may need the same repair
              <li key={index}>{planRepairMessage(repair, plan)}</li>
            ))}
          </ul>
        </Notice>
      )}
    </div>
  );
}
