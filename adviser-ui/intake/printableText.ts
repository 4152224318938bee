import { MAX_MIGRATION_EVIDENCE_CHARS } from '#engine/imports/importLimits.ts';

// Prepares text from an untrusted file for one line of a page. Lengths are UTF-16 code units.

/**
 * The text in one line, with control characters escaped. If it is longer than `maxChars`, it is cut
 * and ends with "…".
 */
export function printableLine(text: string, maxChars: number): string {
  let line = '';
  let isBlankDue = false;
  for (const character of text) {
    if (character.trim() === '') {
      isBlankDue = line !== '';
      continue;
    }
    const written = `${isBlankDue ? ' ' : ''}${printableFragment(character)}`;
    if (line.length + written.length > maxChars) {
      return `${wholeCharacters(line.slice(0, maxChars - 1))}…`;
    }
    line += written;
    isBlankDue = false;
  }
  return line;
}

/** Quotes a match with some of the text around it. */
export function excerptAround(text: string, index: number, length: number): string {
  const match = printableFragment(text.slice(index, index + length));
  const room = MAX_MIGRATION_EVIDENCE_CHARS - match.length;
  if (room <= 0) return printableLine(match, MAX_MIGRATION_EVIDENCE_CHARS);
  const context = Math.floor(room / 2);
  const start = Math.max(0, index - context);
  const end = Math.min(text.length, index + length + context);
  const before = printableFragment(wholeCharacters(text.slice(start, index)));
  const after = printableFragment(wholeCharacters(text.slice(index + length, end)));
  // Escaping may have made the text longer, so it is cut again. Two characters are kept free for
  // the "…" at both ends.
  const half = Math.max(0, Math.floor((room - 2) / 2));
  return [
    start > 0 || before.length > half ? '…' : '',
    wholeCharacters(before.slice(Math.max(0, before.length - half))).trimStart(),
    match,
    wholeCharacters(after.slice(0, half)).trimEnd(),
    end < text.length || after.length > half ? '…' : '',
  ].join('');
}

/**
 * Control characters and marks that change the writing direction could make a line look like
 * another text.
 */
const UNPRINTABLE = /\p{C}/gu;

function printableFragment(text: string): string {
  return text
    .replace(/\s+/g, ' ')
    .replace(UNPRINTABLE, (character) => character.split('').map(escapeCodeUnit).join(''));
}

const escapeCodeUnit = (unit: string): string =>
  `\\u${unit.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0')}`;

/** Removes half characters (single surrogates) that a cut may have left at either end. */
const wholeCharacters = (cut: string): string =>
  cut.replace(/^[\uDC00-\uDFFF]|[\uD800-\uDBFF]$/g, '');
