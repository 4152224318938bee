/*
 * Reads the records that an address names and decides what the page shows. The plan id comes from
 * the path and the baseline id from the query, so a chosen baseline is kept in the address and not
 * in state. A complete pair opens the workbench, and anything else goes to `Beginning`, which
 * waits, reports an error, redirects or asks. Choosing a baseline changes the address, which
 * starts a new reading.
 */
import { useState } from 'react';
import { Link, Navigate, useNavigate, useParams, useSearchParams } from 'react-router';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import { systemClock } from '#planner-ui/workspace/useClockYear.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { cockpitAddress } from '../library/cockpitAddress.ts';
import { useReadFor } from '../library/useReadFor.ts';
import { AsksWhoIsWorking } from '../shell/AsksWhoIsWorking.tsx';
import { BaselineSelect } from './BaselineSelect.tsx';
import { CockpitWorkbench } from './CockpitWorkbench.tsx';
import { type CockpitReading, readCockpit } from './readCockpit.ts';
import { runTaxCockpit } from './runTaxCockpit.ts';

const TITLE = 'Tax cockpit';

/**
 * The runner and the clock have defaults, so that routes need to pass just `desktop` while tests
 * can replace both.
 */
interface TaxCockpitScreenProps extends Pick<SitePageProps, 'desktop'> {
  readonly cockpitRunner?: typeof runTaxCockpit;
  readonly clock?: () => Date;
}

/**
 * The page that shows what a proposal changes in a household's taxes, and tracks the actions that
 * the household has adopted.
 */
export function TaxCockpitScreen({
  desktop,
  cockpitRunner = runTaxCockpit,
  clock = systemClock,
}: TaxCockpitScreenProps) {
  // Renders nothing without a desktop. Below this point `desktop` is known to exist, which
  // `CockpitProps` states by making it required.
  return (
    desktop && (
      <AsksWhoIsWorking adviser={desktop.adviser} title={TITLE}>
        <Cockpit desktop={desktop} cockpitRunner={cockpitRunner} clock={clock} />
      </AsksWhoIsWorking>
    )
  );
}

interface CockpitProps extends Required<Omit<TaxCockpitScreenProps, 'desktop'>> {
  readonly desktop: DesktopApi;
}

function Cockpit({ desktop, ...given }: CockpitProps) {
  const { planId = '' } = useParams();
  const [query] = useSearchParams();
  // An empty parameter, as in `?baseline=`, counts as no choice, just like a missing one.
  const baselineId = query.get('baseline') || null;
  const navigate = useNavigate();
  // Part of the key of the reading below. Raising it changes the key although plan and baseline
  // stay the same, for example from `p1|b1|0` to `p1|b1|1`, and so forces a new reading.
  const [attempt, setAttempt] = useState(0);
  // `useReadFor` returns null as soon as the plan or baseline changes, so that nothing about the
  // last ones stays.
  const read = useReadFor([planId, baselineId, attempt].join('|'), () =>
    readCockpit(desktop.library, planId, baselineId),
  );
  // Replaces the entry in the history, so that going back leaves the cockpit instead of stepping
  // through the baselines that were tried.
  const openBaseline = (id: string) => navigate(cockpitAddress(planId, id), { replace: true });
  if (read?.kind === 'pair') {
    return (
      <CockpitWorkbench
        desktop={desktop}
        data={read}
        onBaseline={openBaseline}
        onReload={() => setAttempt(attempt + 1)}
        {...given}
      />
    );
  }
  return (
    <Workbench left="rows" above={<PlanLine planId={planId || null} />}>
      <Pane label={TITLE} head={read && <h1>{TITLE}</h1>}>
        <Beginning read={read} planId={planId} onBaseline={openBaseline} />
      </Pane>
    </Workbench>
  );
}

interface BeginningProps {
  /**
   * The `pair` kind is excluded, since `Cockpit` has dealt with it before. That leaves an error, a
   * list of baselines, or null while reading.
   */
  readonly read: Exclude<CockpitReading, { readonly kind: 'pair' }> | null;
  readonly planId: string;
  readonly onBaseline: (baselineId: string) => void;
}

/** Shown while the records are being read, if that fails, and as long as no baseline is chosen. */
function Beginning({ read, planId, onBaseline }: BeginningProps) {
  if (!read) return <p role="status">Loading tax cockpit…</p>;
  if (read.kind === 'unread') {
    return (
      <EmptyState action={<Link to={planId === '' ? '/' : `/meeting/${planId}`}>Back</Link>}>
        {read.error}
      </EmptyState>
    );
  }
  const [only, ...others] = read.baselines;
  // A single baseline needs no question. The redirect puts its id into the address, the key
  // changes with it, and the next reading can look for the pair. Replacing the entry keeps the
  // back button from landing here and being redirected again.
  if (only && others.length === 0) return <Navigate replace to={cockpitAddress(planId, only.id)} />;
  return (
    <EmptyState
      action={<BaselineSelect baselines={read.baselines} chosenId={null} onChoose={onBaseline} />}
    >
      This household has several baselines. Which one is the proposal weighed against?
    </EmptyState>
  );
}
