import type { MissingFact } from '#planner-ui/household-map/missingFacts.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import styles from './FollowUpList.module.css';

interface MissingFactsSectionProps {
  readonly facts: readonly MissingFact[];
  /** The only item whose facts are listed. Null: those of the whole household are. */
  readonly nodeKey: string | null;
  readonly onShowAll: () => void;
  readonly isBusy: boolean;
  readonly onFollowUp: (fact: MissingFact) => void;
}

/** What the plan does not say, each with the way to ask the household. */
export function MissingFactsSection(props: MissingFactsSectionProps) {
  const { facts, nodeKey, onShowAll, isBusy, onFollowUp } = props;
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
            <Button small isWorking={isBusy} onClick={() => onFollowUp(fact)}>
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
