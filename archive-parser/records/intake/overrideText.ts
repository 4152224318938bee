import { parseJson } from '../recordKinds.ts';

/** What a reviewer's text can stand for. */
export type OverrideReading =
  /** To be tried in this order. */
  | { readonly ok: true; readonly values: readonly unknown[] }
  | { readonly ok: false; readonly message: string };

/** Reads a reviewer's text as the kind of value that it takes the place of. */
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

/** The amount that a reviewer gives for a saved plan; null where the text is none. */
export function overrideAmount(text: string): number | null {
  const amount = readNumber(text);
  return amount !== null && amount >= 0 ? amount : null;
}

function readNumber(text: string): number | null {
  const value = Number(text);
  return text.trim() !== '' && Number.isFinite(value) ? value : null;
}
