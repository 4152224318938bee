import { type RefObject, useEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { EXAMPLE_SAVE_INDICATOR } from '../examples/exampleTexts.ts';
import { countOf } from '../explain/countOf.ts';
import { usePlan } from '../form/planContext.ts';
import { useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';
import { usePlannerEdition } from '../shell/edition.tsx';
import {
  firstIssue,
  focusIssueTarget,
  type IssueTarget,
  retryFocus,
  routeForIssues,
} from './issueFocus.ts';
import styles from './SaveIndicator.module.css';

interface SaveIndicatorProps {
  readonly workspace: RefObject<HTMLElement | null>;
}

/** Tells whether the plan is stored. If issues prevent that, leads to the first of them. */
export function SaveIndicator({ workspace }: SaveIndicatorProps) {
  const { plan, saveState, issues } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  const { homeLabel, storageTooltip } = usePlannerEdition();
  const showFirstIssue = useJumpToIssue(workspace);
  const isExample = plan.origin === 'example';

  if (isReadOnly) {
    return (
      <p role="status" className={styles['indicator']} title="This plan is read-only right now.">
        Read-only
      </p>
    );
  }
  if (saveState === 'invalid') {
    const text = `Fix ${countOf(issues.length, 'issue')} to store`;
    return (
      <p role="status" className={styles['indicator']} data-state="invalid">
        <button
          type="button"
          aria-label={`${text}. Show what to fix`}
          title="Go to the first thing to fix. The plan is stored once it is valid."
          onClick={showFirstIssue}
        >
          {text}
        </button>
      </p>
    );
  }
  const text = {
    loading: '',
    dirty: 'Storing…',
    saving: 'Storing…',
    saved: isExample ? EXAMPLE_SAVE_INDICATOR : 'Stored on this device',
    error: 'Could not store locally',
  }[saveState];
  const title = isExample
    ? `This example is saved on this device under its own slot: your edits stick across reloads, but it stays out of ${homeLabel} until you use 'Save to my plans'. 'Load a fresh copy' resets it.`
    : storageTooltip;
  return (
    <p role="status" className={styles['indicator']} data-state={saveState} title={title}>
      {text}
    </p>
  );
}

/** Returns a function that goes to the first issue, in whatever section it is. */
function useJumpToIssue(workspace: RefObject<HTMLElement | null>): () => void {
  const { plan, issues } = usePlan();
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const jump = useRef<Jump | null>(null);

  useEffect(() => {
    const arriving = jump.current;
    jump.current = null;
    if (arriving?.pathname !== pathname) return;
    const { target, button } = arriving;
    return retryFocus(
      () => workspace.current,
      target,
      () => hasGoneElsewhere(button),
    );
  }, [pathname, workspace]);

  return () => {
    const target = firstIssue(issues);
    if (!target || (workspace.current && focusIssueTarget(workspace.current, target))) return;
    const there = `/plan/${plan.id}/${routeForIssues(issues)}`;
    jump.current = { pathname: there, target, button: document.activeElement };
    navigate(there);
  };
}

/** A jump to an issue in another section, whose page is still loading. */
interface Jump {
  readonly pathname: string;
  readonly target: IssueTarget;
  /** The element that had the focus when the jump began. */
  readonly button: Element | null;
}

/** Whether the user has moved the focus elsewhere, which the jump must not interrupt. */
function hasGoneElsewhere(button: Element | null): boolean {
  const focused = document.activeElement;
  const { body, documentElement } = document;
  const isStill = [null, button, body, documentElement].includes(focused);
  return !isStill && focused?.id !== 'plan-content';
}
