import { flushSync } from 'react-dom';

/** Adds something to fill in, and goes to its first field, where whoever asked for it goes next. */
export function addAndFocus(add: () => void, placeOfAdded: () => Element | null | undefined): void {
  flushSync(add);
  placeOfAdded()?.querySelector<HTMLElement>('input, select')?.focus();
}
