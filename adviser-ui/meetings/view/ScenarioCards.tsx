/*
 * Draws one radio button per scenario card and reports the chosen card's id. The choice itself
 * lives in the parent, so a click shows once `chosenId` has changed.
 */
import { useId } from 'react';
import type { TableCard } from './meetingSelection.ts';
import styles from './ScenarioCards.module.css';

interface ScenarioCardsProps {
  readonly cards: readonly TableCard[];
  /**
   * If no card has this id, no radio button is checked.
   */
  readonly chosenId: string;
  readonly onChoose: (id: string) => void;
}

/**
 * The scenarios that can be compared with the baseline, as radio buttons: one Tab stop, and arrow
 * keys skip cards that cannot be chosen.
 */
export function ScenarioCards({ cards, chosenId, onChoose }: ScenarioCardsProps) {
  // Serves as the shared `name` that makes the inputs one group, and as a prefix that keeps
  // element ids apart if the component is rendered twice.
  const id = useId();
  return (
    <div role="radiogroup" aria-label="Scenario" className={styles['cards']}>
      {cards.map(({ card, selection }) => {
        // Separate ids let the input be named by the label alone. The description, warnings and
        // issues also sit inside the `label` element and would otherwise become part of its name.
        const [labelId, detailsId] = [`${id}-${card.id}`, `${id}-${card.id}-details`];
        return (
          <label key={card.id} className={styles['card']}>
            <input
              type="radio"
              name={id}
              aria-labelledby={labelId}
              aria-describedby={detailsId}
              disabled={!selection}
              checked={card.id === chosenId}
              onChange={() => onChoose(card.id)}
            />
            <span id={labelId} className={styles['label']}>
              {card.label}
            </span>
            <span id={detailsId} className={styles['details']}>
              {[card.description, ...card.warnings, ...card.issues].map((text) => (
                <span key={text}>{text}</span>
              ))}
            </span>
          </label>
        );
      })}
    </div>
  );
}
