import { parseJson } from '../recordKinds.ts';

/** The values that a reviewer's text may stand for. */
export type OverrideReading =
  /** The possible values, to be tried in this order. */
  | { readonly ok: true; readonly values: readonly unknown[] }
  | { readonly ok: false; readonly message: string };

/**
 * Reads a reviewer's text as a value that is to replace `current`. Numbers, texts and booleans keep
 * their type.
 */
export function coerceOverride(current: unknown, text: string): OverrideReading {
  switch (typeof current) {
    case 'number': {
      if (text.trim() === '') return refused('Override is empty; expected a number.');
      const value = readNumber(text);
      return value === null ? refused(`Override '${text}' is not a finite number.`) : read(value);
    }
    case 'string':
      return read(text);
    case 'boolean': {
      const word = text.trim().toLowerCase();
      return word === 'true' || word === 'false'
        ? read(word === 'true')
        : refused(`Override '${text}' is not a boolean.`);
    }
    default: {
      const value = parseJson(text);
      return value === undefined ? read(text) : read(value, text);
    }
  }
}

const read = (...values: readonly unknown[]): OverrideReading => ({ ok: true, values });
const refused = (message: string): OverrideReading => ({ ok: false, message });

/**
 * The amount that a reviewer enters for a saved plan. Null if the text is no number of at least 0.
 */
export function overrideAmount(text: string): number | null {
  const amount = readNumber(text);
  return amount !== null && amount >= 0 ? amount : null;
}

function readNumber(text: string): number | null {
  const value = Number(text);
  return text.trim() !== '' && Number.isFinite(value) ? value : null;
}
