import { type RefObject, useLayoutEffect, useRef } from 'react';

/** Which leaf was open when a household's figures were last taken away. */
export interface Bookmark {
  readonly householdName: string;
  readonly leaf: string | undefined;
}

/**
 * Turns an element's leaves with the wheel, and opens the one again at which the household was: its
 * figures go and come with every recalculation.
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

/** Events of one movement follow each other faster than this. */
const PAUSE_MS = 100;

/** One notch is too short a way for the browser to leave a leaf by itself. */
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
