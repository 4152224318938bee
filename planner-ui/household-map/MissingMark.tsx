import styles from './MissingMark.module.css';
import { missingWords } from './mapTexts.ts';
import type { MapNodeView } from './mapViewModel.ts';

/**
 * Marks a box if facts about its item are missing or contradictory. Screen readers read those out
 * with the box's name.
 */
export function MissingMark({ completenessState: state, missing }: MapNodeView) {
  if (state === 'complete') return null;
  return (
    <span
      aria-hidden="true"
      className={styles['mark']}
      title={missingWords({ state, missing }) ?? undefined}
    >
      {state === 'partial' ? '!' : '?'}
    </span>
  );
}
