import { type RefObject, useEffect, useRef, useState } from 'react';
import { useLocation, useNavigationType } from 'react-router';

/**
 * Returns a ref and the id of the panel that the user is looking at. That is the panel named in the
 * address, or, if none is named or the user has scrolled, the one near the top of the window. The
 * panels are the children of the element with the ref.
 */
export function usePanelInSight(): readonly [RefObject<HTMLDivElement | null>, string] {
  const column = useRef<HTMLDivElement>(null);
  const { hash, key } = useLocation();
  const navigation = useNavigationType();
  const [inSight, setInSight] = useState(hash.slice(1));
  // biome-ignore lint/correctness/useExhaustiveDependencies: `key` changes even if the same topic is pressed again
  useEffect(() => {
    const panels = [...(column.current?.children ?? [])] as HTMLElement[];
    let named = panels.find(({ id }) => id === hash.slice(1));
    // Lets people who use the keyboard continue in the panel.
    named?.focus({ preventScroll: true });
    // When the user goes back within the settings, the browser itself restores the position.
    if (!named && navigation !== 'POP') scrollTo(0, 0);

    const look = () => setInSight((named ?? panelAtTop(panels))?.id ?? '');
    // Panels load one by one, and push away those below them.
    const sizes = new ResizeObserver(() => {
      named?.scrollIntoView();
      look();
    });
    sizes.observe(document.body);
    const leaving = new AbortController();
    addEventListener('scroll', look, leaving);
    // After any action of the user, the page must no longer scroll by itself.
    const letGo = () => {
      named = undefined;
    };
    for (const act of ['wheel', 'pointerdown', 'keydown']) addEventListener(act, letGo, leaving);
    return () => {
      sizes.disconnect();
      leaving.abort();
    };
  }, [hash, key]);
  return [column, inSight];
}

function panelAtTop(panels: readonly HTMLElement[]): HTMLElement | undefined {
  const { scrollTop, scrollHeight, clientHeight } = document.documentElement;
  if (scrollTop === 0) return panels[0];
  // The last panel may be too short to come up to the top.
  if (scrollTop + clientHeight > scrollHeight - 2) return panels.at(-1);
  return panels.findLast((panel) => panel.getBoundingClientRect().top < clientHeight / 4);
}
