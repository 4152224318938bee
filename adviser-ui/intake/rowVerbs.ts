import type { KeyboardEvent } from 'react';

/** The buttons that decide on a row, such as "Accept", but not "Reset". */
const VERBS = '[data-verbs] button';

/**
 * Focuses the row's first decision button. If that is disabled because the row has no target yet,
 * focuses the select for the target.
 */
export function goIntoRow(row: Element | null): void {
  const verb = row?.querySelector<HTMLButtonElement>(VERBS);
  (verb?.disabled ? row?.querySelector('select') : verb)?.focus();
}

/**
 * Lets the arrow keys move from a row's "Accept" to that of the next or previous row, so that a
 * whole list can be decided quickly. The other decision buttons work alike.
 */
export function goToSameVerb(event: KeyboardEvent<HTMLElement>): void {
  const { key, target } = event;
  const row = target instanceof Element && target.matches(VERBS) ? target.closest('tr') : null;
  if (!row || (key !== 'ArrowDown' && key !== 'ArrowUp')) return;
  event.preventDefault();
  const next = key === 'ArrowDown' ? row.nextElementSibling : row.previousElementSibling;
  const place = [...row.querySelectorAll(VERBS)].indexOf(target as Element);
  const verb = next?.querySelectorAll<HTMLButtonElement>(VERBS)[place];
  if (verb && !verb.disabled) verb.focus();
  else goIntoRow(next);
}
