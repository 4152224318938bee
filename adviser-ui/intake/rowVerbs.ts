import type { KeyboardEvent } from 'react';

/** The buttons that decide on a row. Their cell is marked, since "Reset" is none of them. */
const VERBS = '[data-verbs] button';

/** Leads to the row's first verb, or to the choice that it waits for. */
export function goIntoRow(row: Element | null): void {
  const verb = row?.querySelector<HTMLButtonElement>(VERBS);
  (verb?.disabled ? row?.querySelector('select') : verb)?.focus();
}

/** Down and up, from "Accept" to the next "Accept": so a whole list is decided without a detour. */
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
