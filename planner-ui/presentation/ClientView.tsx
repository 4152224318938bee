import type { ReactNode, RefObject } from 'react';
import type { ClientPresentationPayload } from '#window-bridge/presentationPayload.ts';
import { MAP_TEXT_LIST } from '../household-map/MapTextList.tsx';
import styles from './ClientView.module.css';
import { HouseholdMapList, HouseholdMapSection } from './HouseholdMapSection.tsx';
import { IncomeMilestones } from './IncomeMilestones.tsx';
import { PairGrid } from './PairGrid.tsx';
import { type Bookmark, useLeaves } from './useLeaves.ts';

interface ClientViewProps {
  readonly payload: ClientPresentationPayload;
  readonly bookmark: RefObject<Bookmark | null>;
}

/**
 * Compares a proposal with the baseline, for people who sit two meters away. Each `Leaf` is at
 * least as high as the display.
 */
export function ClientView({ payload, bookmark }: ClientViewProps) {
  const { householdName, householdMap } = payload;
  const view = useLeaves(bookmark, householdName);
  return (
    <main ref={view} className={styles['view']}>
      <Leaf name="Household overview">
        <header>
          <p className={styles['household']}>{householdName}</p>
          <h1>{payload.scenarioLabel}</h1>
          <p>{payload.scenarioDescription}</p>
          <p className={styles['freshness']}>{payload.freshness}</p>
        </header>
        <h2>Household overview</h2>
        <PairGrid rows={payload.householdFacts} />
      </Leaf>
      {householdMap && (
        <>
          <Leaf name="Household map">
            <HouseholdMapSection map={householdMap} />
          </Leaf>
          <Leaf name={MAP_TEXT_LIST}>
            <HouseholdMapList map={householdMap} />
          </Leaf>
        </>
      )}
      <Leaf name="Plan comparison">
        <h2>
          Plan comparison <small>in each year’s own dollars</small>
        </h2>
        <PairGrid isLarge rows={payload.headline} />
      </Leaf>
      <Leaf name="Sustainable spending">
        <div className={styles['sideBySide']}>
          <section>
            <h2>
              Sustainable spending <small>in today’s dollars, if markets stay steady</small>
            </h2>
            <PairGrid isLarge rows={payload.capacity} />
          </section>
          <section>
            <h2>
              Monte Carlo success <small>in varied markets, at the planned spending</small>
            </h2>
            <PairGrid isLarge rows={payload.risk} />
          </section>
        </div>
      </Leaf>
      <Leaf name="Income milestones">
        <h2>
          Income milestones <small>in each year’s own dollars</small>
        </h2>
        <IncomeMilestones timeline={payload.timeline} />
      </Leaf>
    </main>
  );
}

interface LeafProps {
  /** Identifies the leaf, so that it can be opened again. */
  readonly name: string;
  readonly children: ReactNode;
}

function Leaf({ name, children }: LeafProps) {
  return (
    <div className={styles['leaf']} data-leaf={name}>
      {children}
    </div>
  );
}
