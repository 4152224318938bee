import { flushSync } from 'react-dom';

// The focus skips checkboxes, because a new item may add one elsewhere on the page: a new partner
// adds "Qualifying surviving spouse".
const FIELDS = 'input:not([type="checkbox"]), select, textarea';

/**
 * Adds something and moves the focus to its first field, so that the user can fill it in at once.
 */
export function addAndFocus(add: () => void): void {
  const known = new Set(document.querySelectorAll(`${FIELDS}, details`));
  flushSync(add);
  const fields = [...document.querySelectorAll<HTMLElement>(FIELDS)];
  const first = fields.find((field) => !known.has(field));
  first?.focus();
  // Selects a default value, such as a name, so that typing replaces it.
  if (first instanceof HTMLInputElement) first.select();
  const record = first?.closest('details');
  if (!record || known.has(record)) return;
  const isCut = record.getBoundingClientRect().bottom > innerHeight;
  if (isCut) record.querySelector('summary')?.scrollIntoView();
}
