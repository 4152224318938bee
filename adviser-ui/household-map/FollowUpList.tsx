/*
 * Renders the follow-ups it is given and reports a click on either closing button to the parent.
 * It keeps no state and stores nothing: the parent picks which follow-ups to pass, and a row goes
 * away once the parent passes a list without it.
 */
import type { HouseholdMapAction } from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { provenanceText } from './discoveryTexts.ts';
import styles from './FollowUpList.module.css';
import type { ClosedStatus } from './useDiscoveryRecords.ts';

interface FollowUpListProps {
  readonly actions: readonly HouseholdMapAction[];
  /** The name of the map item that a follow-up is about, or else the follow-up's `nodeKey`. */
  readonly subjectOf: (action: HouseholdMapAction) => string;
  /**
   * Puts the buttons of every row in their working state, not just those of the row that was
   * clicked.
   */
  readonly isBusy: boolean;
  /**
   * Gets the whole follow-up, with `done` or `dismissed` depending on the button.
   */
  readonly onClose: (action: HouseholdMapAction, status: ClosedStatus) => void;
}

/** Lists the open follow-ups of a household, with buttons to close them. */
export function FollowUpList({ actions, subjectOf, isBusy, onClose }: FollowUpListProps) {
  if (actions.length === 0) return <p>No open discovery follow-ups for this household.</p>;
  return (
    <ul className={styles['list']}>
      {actions.map((action) => {
        // Null if neither source nor date was noted. The row then ends after the subject, without
        // a dangling separator.
        const provenance = provenanceText(action.sourceLabel, action.asOfIso);
        return (
          <li key={action.id}>
            <span>
              <strong>{action.title}</strong> · {subjectOf(action)}
              {provenance && ` · ${provenance}`}
            </span>
            <Button small isWorking={isBusy} onClick={() => onClose(action, 'done')}>
              Mark done
            </Button>
            <Button
              small
              kind="quiet"
              isWorking={isBusy}
              onClick={() => onClose(action, 'dismissed')}
            >
              Dismiss
            </Button>
          </li>
        );
      })}
    </ul>
  );
}
