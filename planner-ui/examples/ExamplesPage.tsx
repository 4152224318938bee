/*
 * Lists the example households, a few featured ones first and the others on request. The cards
 * report outcomes through `setNotice`, and the page shows the latest one in a status region above
 * the list. Whether the list is expanded is kept both in state and in local storage, so that it
 * holds for the next visit.
 */
import { useRef, useState } from 'react';
import { Link } from 'react-router';
import { Button } from '../kit/Button.tsx';
import { LiveStatus } from '../kit/LiveStatus.tsx';
import { Notice } from '../kit/Notice.tsx';
import { readLocal, STORAGE_KEYS, writeLocal } from '../plans/localStore.ts';
import { usePlannerEdition } from '../shell/edition.tsx';
import { ExampleCard } from './ExampleCard.tsx';
import styles from './ExamplesPage.module.css';
import type { ExampleEntry } from './exampleEntry.ts';
import { EXAMPLE_PLANS, getExampleById } from './examplePlans.ts';

const FEATURED_EXAMPLE_IDS = ['example-couple', 'early-career-match', 'under-saved-single'];
/**
 * Keeps the order of the ids above. An id without an example yields an empty array and so drops
 * out, instead of leaving a gap in the list.
 */
const FEATURED = FEATURED_EXAMPLE_IDS.flatMap((id) => getExampleById(id) ?? []);
/**
 * Compares by identity, so `getExampleById` has to return the very objects in `EXAMPLE_PLANS`.
 * With 3 featured out of 29, 26 remain.
 */
const OTHERS = EXAMPLE_PLANS.filter((example) => !FEATURED.includes(example));

/** Households to explore, each a whole plan. */
export function ExamplesPage() {
  const { homeLabel } = usePlannerEdition();
  const [notice, setNotice] = useState<string | null>(null);
  // Storage is read only for the first render. Anything but "true", including no entry at all,
  // leaves the list collapsed.
  const [isExpanded, setExpanded] = useState(
    () => readLocal(STORAGE_KEYS.examplesExpanded) === 'true',
  );
  const toggle = useRef<HTMLDivElement>(null);
  // `isExpanded` keeps its value from before the press throughout this function, even after
  // `setExpanded`. The scrolling below therefore happens on collapsing, and it waits for a frame
  // so that the cards are gone by then.
  const changeExpanded = () => {
    writeLocal(STORAGE_KEYS.examplesExpanded, String(!isExpanded));
    setExpanded(!isExpanded);
    // Hiding the examples above the button can move it out of sight, so this scrolls back to it.
    if (isExpanded) {
      requestAnimationFrame(() => toggle.current?.scrollIntoView({ block: 'nearest' }));
    }
  };
  // Each card builds its plan when it renders, so the other examples are listed only while
  // expanded. Their section stays in the page, hidden, because `aria-controls` on the button
  // refers to it.
  const list = (examples: readonly ExampleEntry[]) => (
    <ul className={styles['cards']}>
      {examples.map((example) => (
        <ExampleCard key={example.id} example={example} onNotice={setNotice} />
      ))}
    </ul>
  );
  return (
    <div className={styles['page']}>
      <nav aria-label="Back to planner home">
        <Link to="/">← {homeLabel}</Link>
      </nav>
      <div role="status">{notice && <Notice kind="info">{notice}</Notice>}</div>
      <h1>Example library</h1>
      <p>
        Households to explore in the full planner. They stay out of your own plans in {homeLabel}{' '}
        until you save one. Change them as you like: a fresh copy is always one press away.
      </p>
      <h2>Featured examples</h2>
      {list(FEATURED)}
      <section id="other-examples" hidden={!isExpanded} aria-labelledby="other-examples-title">
        <h2 id="other-examples-title">All other examples</h2>
        {isExpanded && list(OTHERS)}
      </section>
      <LiveStatus
        message={
          isExpanded
            ? `Showing all ${EXAMPLE_PLANS.length} examples.`
            : `Showing ${FEATURED.length} featured examples.`
        }
      />
      <div ref={toggle}>
        <Button aria-expanded={isExpanded} aria-controls="other-examples" onClick={changeExpanded}>
          {isExpanded ? 'Show fewer examples' : `Show all ${EXAMPLE_PLANS.length} examples`}
        </Button>
      </div>
    </div>
  );
}
