import { useRef } from 'react';

/** Takes whoever adds an item to its first field, unless they have gone elsewhere meanwhile. */
export function useFocusOnNew() {
  const added = useRef<{ readonly id: string; readonly button: Element } | null>(null);
  return {
    willAdd: (id: string, button: Element) => {
      added.current = { id, button };
    },
    /** For the element around an item's fields. */
    rowOf: (id: string) => (row: HTMLElement | null) => {
      if (row === null || added.current?.id !== id) return;
      const { button } = added.current;
      added.current = null;
      const { activeElement, body, documentElement } = document;
      if (![null, body, documentElement, button].includes(activeElement)) return;
      row.querySelector<HTMLElement>('input, select')?.focus({ preventScroll: true });
      row.scrollIntoView({ block: 'nearest' });
    },
  };
}
