import { flushSync } from 'react-dom';

/** Adds something to the plan and goes to its first field, since that is filled in next. */
export function addAndFocus(firstPath: string, add: () => void): void {
  flushSync(add);
  document.querySelector<HTMLElement>(`[data-path="${firstPath}"]`)?.focus();
}
