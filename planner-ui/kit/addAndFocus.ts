import { flushSync } from 'react-dom';

const FIELDS = 'input, select, textarea';

/** Adds something and goes to its first field, where whoever asked for it goes next. */
export function addAndFocus(add: () => void): void {
  const known = new Set(document.querySelectorAll(FIELDS));
  flushSync(add);
  const fields = [...document.querySelectorAll<HTMLElement>(FIELDS)];
  fields.find((field) => !known.has(field))?.focus();
}
