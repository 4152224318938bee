/*
 * Shows the runs that `useStencilRuns` holds and starts another from a chosen stencil. The run in
 * work is marked instead of getting an Open button. A corrupted run cannot be opened either, and
 * its progress text moves into a warning pill. The choice of stencil is this component's only
 * state of its own; runs and selection belong to the caller, which shows the opened run elsewhere.
 */
import { useState } from 'react';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import styles from './FollowUpList.module.css';
import type { Discovery } from './readDiscovery.ts';
import { stencilRunListItem, stencilStartOptions } from './stencilRunViews.ts';
import type { useStencilRuns } from './useStencilRuns.ts';

interface ChecklistsSectionProps {
  readonly discovery: Discovery;
  /**
   * The same object that the caller uses to show the selected run, so `select` here changes what
   * is open there.
   */
  readonly checklists: ReturnType<typeof useStencilRuns>;
  /**
   * True while the caller's records are being changed; it marks the Start button as working.
   */
  readonly isBusy: boolean;
}

/** Lists the checklists that were started with this household, and starts new ones. */
export function ChecklistsSection({ discovery, checklists, isBusy }: ChecklistsSectionProps) {
  const { runs, selected, select, start } = checklists;
  // An empty string means that no stencil is chosen, which keeps Start disabled.
  const [stencilId, setStencilId] = useState('');
  return (
    <section aria-labelledby="checklists">
      <h2 id="checklists">Checklists</h2>
      <ul className={styles['list']}>
        {runs
          .map(stencilRunListItem)
          .map(({ id, name, startedLabel, progressLabel, corrupted }) => (
            <li key={id}>
              <span>
                <strong>{name}</strong> · {startedLabel}
                {!corrupted && ` · ${progressLabel}`}
              </span>
              {corrupted && <StatusPill tone="bad">{progressLabel}</StatusPill>}
              {id === selected?.id && <StatusPill tone="accent">In work</StatusPill>}
              {!corrupted && id !== selected?.id && (
                <Button small onClick={() => select(id)}>
                  Open
                </Button>
              )}
            </li>
          ))}
      </ul>
      <SelectField
        label="Start a checklist"
        placeholder="Choose the kind of household"
        options={stencilStartOptions(discovery)}
        value={stencilId}
        onCommit={setStencilId}
      />
      <Button
        small
        disabled={stencilId === ''}
        isWorking={isBusy}
        onClick={async () => {
          // Clears the choice only after a successful start, so that a refused one can be tried
          // again without choosing anew.
          if (await start(stencilId)) setStencilId('');
        }}
      >
        Start
      </Button>
    </section>
  );
}
