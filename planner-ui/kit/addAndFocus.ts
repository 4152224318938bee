import { flushSync } from 'react-dom';

// A tick box may appear elsewhere for the same reason.
const FIELDS = 'input:not([type="checkbox"]), select, textarea';

/** Adds something and goes to its first field, where whoever asked for it goes next. */
export function addAndFocus(add: () => void): void {
  const known = new Set(document.querySelectorAll(`${FIELDS}, details`));
  flushSync(add);
  const fields = [...document.querySelectorAll<HTMLElement>(FIELDS)];
  const first = fields.find((field) => !known.has(field));
  first?.focus();
  // Its default, such as a name, gives way to what is typed.
  if (first instanceof HTMLInputElement) first.select();
  const record = first?.closest('details');
  if (!record || known.has(record)) return;
  const isCut = record.getBoundingClientRect().bottom > innerHeight;
  if (isCut) record.querySelector('summary')?.scrollIntoView();
}
