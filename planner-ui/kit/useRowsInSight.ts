import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** Rows that are drawn beyond each edge, so that slow scrolling shows no gap. */
const BEYOND = 8;

interface RowsInSight<Part extends HTMLElement> {
  /** Ref for the element that scrolls. */
  readonly scroller: RefObject<Part | null>;
  /** The first row to draw. */
  readonly from: number;
  /** The row after the last one to draw. */
  readonly to: number;
  readonly bringIntoSight: (place: number) => void;
}

/**
 * Decides which rows of a list to draw, so that a long list takes no longer to draw than a short
 * one.
 */
export function useRowsInSight<Part extends HTMLElement>(
  count: number,
  rowHeight: number,
): RowsInSight<Part> {
  const scroller = useRef<Part>(null);
  const [first, setFirst] = useState(0);
  const [inSight, setInSight] = useState(30);
  useLayoutEffect(() => {
    const box = scroller.current;
    if (!box) return;
    const measure = () => {
      setFirst(Math.floor(box.scrollTop / rowHeight));
      setInSight(Math.ceil(box.clientHeight / rowHeight));
    };
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(box);
    box.addEventListener('scroll', measure, { passive: true });
    return () => {
      sizes.disconnect();
      box.removeEventListener('scroll', measure);
    };
  }, [rowHeight]);
  return {
    scroller,
    from: Math.max(0, Math.min(first, count - inSight) - BEYOND),
    to: Math.min(count, first + inSight + BEYOND),
    bringIntoSight: (place) => {
      const box = scroller.current;
      if (!box) return;
      const top = place * rowHeight;
      box.scrollTop = Math.min(top, Math.max(box.scrollTop, top + rowHeight - box.clientHeight));
      // The scroll event arrives a moment later, when the rows would already be missing on the
      // screen.
      setFirst(Math.floor(box.scrollTop / rowHeight));
    },
  };
}

/**
 * The place to which a key moves in a list of `count` rows. Null if the key does not move in lists,
 * or the list is empty.
 */
export function placeAfterKey(key: string, place: number, count: number): number | null {
  const places: Readonly<Record<string, number>> = {
    ArrowDown: place + 1,
    ArrowUp: place - 1,
    Home: 0,
    End: count - 1,
  };
  const next = places[key];
  return next === undefined || count === 0 ? null : Math.max(0, Math.min(count - 1, next));
}
