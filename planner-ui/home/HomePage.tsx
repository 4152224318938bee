import { useState } from 'react';
import { Link, useNavigate } from 'react-router';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useDialogs } from '../dialogs/plannerDialogs.tsx';
import { formatUpdated } from '../explain/times.ts';
import { Button, ButtonLink } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import { EmptyState } from '../kit/EmptyState.tsx';
import { Notice } from '../kit/Notice.tsx';
import type { PlanSummary } from '../plans/deviceDatabase.ts';
import { usePlanStore } from '../plans/PlanStoreProvider.tsx';
import { usePlannerEdition } from '../shell/edition.tsx';
import { setRefusedEdits } from '../workspace/unstoredEdits.ts';
import { FileDrop } from './FileDrop.tsx';
import styles from './HomePage.module.css';
import type { FileImport } from './ImportReport.tsx';
import { LostPlans } from './LostPlans.tsx';
import type { OpenedPlanFile } from './openedPlanFile.ts';
import { RefusedPlans } from './RefusedPlans.tsx';
import { usePlanList } from './usePlanList.ts';

interface HomePageProps {
  /**
   * Null in a plain browser, which has no dialog for plan files: there they can only be dropped.
   */
  readonly desktop: Pick<DesktopApi, 'openPlanFile'> | null;
  /** The latest import. After each import, the list of plans is read again. */
  readonly lastImport: FileImport | null;
  readonly onImport: (name: string | null, found: OpenedPlanFile) => void;
}

/** The user's plans, and the ways to a new one. */
export function HomePage({ desktop, lastImport, onImport }: HomePageProps) {
  const store = usePlanStore();
  const { homeNotice } = usePlannerEdition();
  const navigate = useNavigate();
  const { confirm, dialogs } = useDialogs();
  const { plans, isUnreadable, listAgain } = usePlanList(lastImport);
  const [failure, setFailure] = useState<string | null>(null);
  /**
   * True while a plan is created or a file chosen, so that a second press does not start that
   * again.
   */
  const [isBusy, setBusy] = useState(false);

  const create = async () => {
    setBusy(true);
    try {
      const { storeNewPlan } = await import('./storeNewPlan.ts');
      const { id } = await storeNewPlan(store, plans?.stored ?? []);
      navigate(`/plan/${id}/household`);
    } catch {
      setFailure('A new plan could not be stored. There may be no room left on this computer.');
      setBusy(false);
    }
  };
  const chooseFile = async (from: NonNullable<typeof desktop>) => {
    setBusy(true);
    const answer = await from.openPlanFile().finally(() => setBusy(false));
    if (!answer.ok && answer.reason === 'canceled') return;
    const { readPlanFile, unreachedFile } = await import('./openedPlanFile.ts');
    if (answer.ok) onImport(answer.file.name, readPlanFile(answer.file.content));
    else onImport(null, unreachedFile(answer.reason));
  };
  const takeDropped = async (file: File) => {
    const { readDroppedFile } = await import('./openedPlanFile.ts');
    onImport(file.name, await readDroppedFile(file));
  };
  const remove = async ({ id, name }: PlanSummary) => {
    const isSure = await confirm({
      title: `Delete “${name}”?`,
      body: 'The plan goes from this device. This cannot be undone.',
      confirmLabel: 'Delete plan',
      danger: true,
    });
    if (!isSure) return;
    try {
      await store.deletePlan(id);
      setRefusedEdits(id, null);
      listAgain();
    } catch {
      setFailure(`“${name}” could not be deleted. It is still there.`);
    }
  };

  return (
    <main className={styles['page']}>
      <h1>Library</h1>
      {homeNotice}
      <Card
        title="Your plans"
        action={
          <div className={styles['actions']}>
            {desktop && (
              <Button disabled={isBusy} onClick={() => chooseFile(desktop)}>
                Open a plan file
              </Button>
            )}
            <ButtonLink to="/import">Import & migrate</ButtonLink>
            <Button kind="main" disabled={isBusy} onClick={create}>
              New plan
            </Button>
          </div>
        }
      >
        <div role="alert" className={styles['notices']}>
          {(failure || isUnreadable) && <Notice kind="bad">{failure ?? UNREADABLE}</Notice>}
          <RefusedPlans />
          <LostPlans plans={plans?.lost ?? []} onBroughtBack={listAgain} />
        </div>
        {plans?.stored.length === 0 && plans.lost.length === 0 && (
          <EmptyState action={<ButtonLink to="/examples">Look at an example</ButtonLink>}>
            No plans yet. Make the first one, or see how others did it.
          </EmptyState>
        )}
        <ul className={styles['plans']}>
          {plans?.stored.map((plan) => (
            <li key={plan.id}>
              <Link to={`/plan/${plan.id}`}>{plan.name}</Link>
              <span className={styles['changed']}>{formatUpdated(plan.updatedAtIso)}</span>
              <Button small aria-label={`Delete ${plan.name}`} onClick={() => remove(plan)}>
                Delete
              </Button>
            </li>
          ))}
        </ul>
      </Card>
      <p className={styles['note']}>
        You can also drop a plan file or a backup anywhere on this page. Everything stays on this
        computer.
      </p>
      {dialogs}
      <FileDrop onFile={takeDropped} />
    </main>
  );
}

const UNREADABLE =
  'Your plans could not be read. They have not been changed; restarting the program tries again.';
