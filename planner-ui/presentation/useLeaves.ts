import { type RefObject, useLayoutEffect, useRef } from 'react';

/** The leaf that was open when a household's figures were last removed from the display. */
export interface Bookmark {
  readonly householdName: string;
  readonly leaf: string | undefined;
}

/**
 * Turns an element's leaves with the mouse wheel. A leaf is a part with `data-leaf`, at least as
 * high as the display. When a household's figures come back, opens the leaf that was open before,
 * because each recalculation removes the figures for a moment.
 */
export function useLeaves(bookmark: RefObject<Bookmark | null>, householdName: string) {
  const view = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const leaves = () => [...(view.current?.querySelectorAll<HTMLElement>('[data-leaf]') ?? [])];
    const marked = bookmark.current?.householdName === householdName ? bookmark.current.leaf : null;
    const all = leaves();
    open(all.find(({ dataset }) => dataset['leaf'] === marked) ?? all[0]);
    const turn = turnsLeaves(leaves);
    addEventListener('wheel', turn, { passive: false });
    return () => {
      removeEventListener('wheel', turn);
      bookmark.current = { householdName, leaf: leafInSight(leaves())?.dataset['leaf'] };
    };
  }, [bookmark, householdName]);
  return view;
}

/** Wheel events that follow each other within this time count as one movement. */
const PAUSE_MS = 100;

/**
 * Turns a leaf with each movement of the wheel, once the end of the leaf is in sight. The browser
 * alone would stay at the same leaf, because one notch scrolls too little.
 */
function turnsLeaves(leaves: () => HTMLElement[]): (event: WheelEvent) => void {
  let lastEvent = Number.NEGATIVE_INFINITY;
  return (event) => {
    const isNewMovement = event.timeStamp - lastEvent > PAUSE_MS;
    lastEvent = event.timeStamp;
    const all = leaves();
    const leaf = leafInSight(all);
    if (!leaf || event.deltaY === 0 || hasMore(leaf, event.deltaY)) return;
    event.preventDefault();
    if (isNewMovement) open(all[all.indexOf(leaf) + Math.sign(event.deltaY)]);
  };
}

const leafInSight = (leaves: readonly HTMLElement[]): HTMLElement | undefined =>
  leaves.findLast((leaf) => leaf.getBoundingClientRect().top < innerHeight / 2);

/** Whether the leaf is too high for the display, and goes on in this direction. */
function hasMore(leaf: HTMLElement, direction: number): boolean {
  const { top, bottom } = leaf.getBoundingClientRect();
  return direction > 0 ? bottom > innerHeight + 1 : top < -1;
}

const open = (leaf: HTMLElement | undefined): void => leaf?.scrollIntoView();
