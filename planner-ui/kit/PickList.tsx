import { type ReactNode, useId, useLayoutEffect } from 'react';
import styles from './PickList.module.css';
import { placeAfterKey, useRowsInSight } from './useRowsInSight.ts';

const ROW_HEIGHT = 30;

interface PickListProps<Item> {
  /** Says what the names are of; read out, not shown. */
  readonly label: string;
  readonly items: readonly Item[];
  readonly itemKey: (item: Item) => string;
  /** The one that is shown beside the list. */
  readonly openKey: string | null;
  /** Also as the arrow keys move: what is shown follows. */
  readonly onOpen: (item: Item) => void;
  readonly children: (item: Item) => ReactNode;
}

/** Names to choose from, however many. One Tab stop; arrows, Home and End move in it. */
export function PickList<Item>({
  label,
  items,
  itemKey,
  openKey,
  onOpen,
  children,
}: PickListProps<Item>) {
  const id = useId();
  const { scroller, from, to, bringIntoSight } = useRowsInSight<HTMLDivElement>(
    items.length,
    ROW_HEIGHT,
  );
  const open = items.findIndex((item) => itemKey(item) === openKey);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another one that is open, wherever it was chosen
  useLayoutEffect(() => {
    if (open >= 0) bringIntoSight(open);
  }, [open]);
  return (
    <div
      ref={scroller}
      role="listbox"
      aria-label={label}
      aria-activedescendant={open >= from && open < to ? `${id}-${open}` : undefined}
      tabIndex={0}
      className={styles['list']}
      // A row that was pressed would take the focus with it, once it is too far off to be drawn.
      onFocus={({ currentTarget }) => currentTarget.focus()}
      onKeyDown={(event) => {
        const place = placeAfterKey(event.key, open, items.length);
        const item = place === null ? undefined : items[place];
        if (item === undefined) return;
        event.preventDefault();
        onOpen(item);
      }}
    >
      <div style={{ height: items.length * ROW_HEIGHT, paddingTop: from * ROW_HEIGHT }}>
        {items.slice(from, to).map((item, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the list around it takes the keys
          <div
            key={itemKey(item)}
            id={`${id}-${from + index}`}
            role="option"
            tabIndex={-1}
            aria-selected={from + index === open}
            aria-setsize={items.length}
            aria-posinset={from + index + 1}
            className={styles['item']}
            onClick={() => onOpen(item)}
          >
            {children(item)}
          </div>
        ))}
      </div>
    </div>
  );
}
