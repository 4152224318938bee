import { type ReactNode, useId, useLayoutEffect } from 'react';
import styles from './PickList.module.css';
import { placeAfterKey, useRowsInSight } from './useRowsInSight.ts';

const ROW_HEIGHT = 30;

interface PickListProps<Item> {
  /** Says what is listed; read out, not shown. */
  readonly label: string;
  readonly items: readonly Item[];
  readonly itemKey: (item: Item) => string;
  /** The key of the item that is shown beside the list. */
  readonly openKey: string | null;
  /**
   * Also called when a key moves to another item, so that the item shown beside the list follows.
   */
  readonly onOpen: (item: Item) => void;
  /** For names that belong together: a heading stands above the first of each group. */
  readonly groupOf?: (item: Item) => PickGroup;
  readonly children: (item: Item) => ReactNode;
}

export interface PickGroup {
  readonly title: string;
  /** The number of names in the group, shown at the end of the heading: "3 missing". */
  readonly mark: string;
  /** Whether something in the group needs the user's attention. */
  readonly isWaiting?: boolean;
}

/**
 * A list of names to choose from, of any length. It is a single Tab stop, in which the arrow keys,
 * Home and End move.
 */
export function PickList<Item>({
  label,
  items,
  itemKey,
  openKey,
  onOpen,
  groupOf,
  children,
}: PickListProps<Item>) {
  const id = useId();
  const rows = rowsOf(items, groupOf);
  const { scroller, from, to, bringIntoSight } = useRowsInSight<HTMLDivElement>(
    rows.length,
    ROW_HEIGHT,
  );
  const open = items.findIndex((item) => itemKey(item) === openKey);
  const openRow = rows.findIndex(({ place }) => place === open);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls whenever another item is open
  useLayoutEffect(() => {
    // Keys skip headings, so a heading scrolls into sight together with the first name below it.
    if (rows[openRow - 1]?.place === null) bringIntoSight(openRow - 1);
    if (openRow >= 0) bringIntoSight(openRow);
  }, [open]);
  return (
    <div
      ref={scroller}
      role="listbox"
      aria-label={label}
      aria-activedescendant={openRow >= from && openRow < to ? `${id}-${open}` : undefined}
      tabIndex={0}
      className={styles['list']}
      // Moves the focus from a clicked row to the list. Rows out of sight are removed from the
      // page, and the focus would be lost with them.
      onFocus={({ currentTarget }) => currentTarget.focus()}
      onKeyDown={(event) => {
        const place = placeAfterKey(event.key, open, items.length);
        const item = place === null ? undefined : items[place];
        if (item === undefined) return;
        event.preventDefault();
        onOpen(item);
      }}
    >
      <div style={{ height: rows.length * ROW_HEIGHT, paddingTop: from * ROW_HEIGHT }}>
        {rows.slice(from, to).map(({ item, group, place }) =>
          place === null ? (
            <div
              key={group?.title}
              role="presentation"
              className={styles['group']}
              data-waiting={group?.isWaiting}
            >
              <span>{group?.title}</span>
              <span>{group?.mark}</span>
            </div>
          ) : (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the list around it takes the keys
            <div
              key={itemKey(item)}
              id={`${id}-${place}`}
              role="option"
              tabIndex={-1}
              aria-selected={place === open}
              aria-setsize={items.length}
              aria-posinset={place + 1}
              aria-description={group?.title}
              className={styles['item']}
              onClick={() => onOpen(item)}
            >
              {children(item)}
            </div>
          ),
        )}
      </div>
    </div>
  );
}

/** A name, or the heading above it. */
interface PickRow<Item> {
  readonly item: Item;
  readonly group: PickGroup | undefined;
  /** The item's place in `items`. Null for a heading. */
  readonly place: number | null;
}

function rowsOf<Item>(
  items: readonly Item[],
  groupOf?: (item: Item) => PickGroup,
): readonly PickRow<Item>[] {
  let last: string | undefined;
  return items.flatMap((item, place) => {
    const group = groupOf?.(item);
    const isFirst = group?.title !== last;
    last = group?.title;
    const row = { item, group, place };
    return isFirst ? [{ ...row, place: null }, row] : [row];
  });
}
