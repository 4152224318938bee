/*
 * Shows the missing facts of one map item or of the whole household, and passes clicks up to the
 * parent. The filtering happens on each render, so the parent hands over the full list and just
 * switches `nodeKey`.
 */
import type { MissingFact } from '#planner-ui/household-map/missingFacts.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import styles from './FollowUpList.module.css';

interface MissingFactsSectionProps {
  /**
   * All facts of the household, even if `nodeKey` is set, since the "Show all" button gives their
   * number.
   */
  readonly facts: readonly MissingFact[];
  /** The map item whose missing facts are listed. Null lists those of the whole household. */
  readonly nodeKey: string | null;
  readonly onShowAll: () => void;
  readonly isBusy: boolean;
  readonly onFollowUp: (fact: MissingFact) => void;
}

/** Lists facts that the plan lacks, each with a button to create a follow-up. */
export function MissingFactsSection(props: MissingFactsSectionProps) {
  const { facts, nodeKey, onShowAll, isBusy, onFollowUp } = props;
  // With five facts, two of them on the chosen item, two rows appear and the button says "(5)".
  // With a null `nodeKey` nothing is filtered out, so the button is absent and each row names its
  // item instead.
  const shown = facts.filter(({ nodeId }) => nodeKey === null || nodeId === nodeKey);
  return (
    <section aria-labelledby="missing-facts">
      <h2 id="missing-facts">What is missing</h2>
      {shown.length === 0 && <p>Nothing. The plan says all that it can.</p>}
      <ul className={styles['list']}>
        {shown.map((fact) => (
          <li key={fact.id}>
            <span>
              {nodeKey === null && <strong>{fact.nodeLabel}: </strong>}
              {fact.fact}
            </span>
            <Button
              small
              aria-label={`Create follow-up: ${fact.nodeLabel}: ${fact.fact}`}
              isWorking={isBusy}
              onClick={() => onFollowUp(fact)}
            >
              Create follow-up
            </Button>
          </li>
        ))}
      </ul>
      {facts.length > shown.length && (
        <Button kind="link" onClick={onShowAll}>
          Show all that is missing ({facts.length})
        </Button>
      )}
    </section>
  );
}
