import { useLayoutEffect, useRef } from 'react';
import { useLocation } from 'react-router';

/**
 * Scrolls a list of links so that the link of the current page is in sight. In a list that scrolls
 * sideways, brings it as near to the middle as possible.
 */
export function useEntryInSight() {
  const list = useRef<HTMLElement>(null);
  const { pathname, search } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each address has another current entry
  useLayoutEffect(() => {
    const shown = list.current;
    if (!shown) return;
    const show = () => {
      const entry = shown.querySelector('[aria-current="page"]')?.getBoundingClientRect();
      if (!entry) return;
      const { left, top, width, bottom } = shown.getBoundingClientRect();
      // Positions beyond the ends are allowed here, because the browser limits them.
      shown.scrollLeft += entry.left + entry.width / 2 - (left + width / 2);
      shown.scrollTop += Math.min(0, entry.top - top) + Math.max(0, entry.bottom - bottom);
    };
    const sizes = new ResizeObserver(show);
    for (const element of [shown, ...shown.querySelectorAll('a')]) sizes.observe(element);
    show();
    return () => sizes.disconnect();
  }, [pathname, search]);
  return list;
}
