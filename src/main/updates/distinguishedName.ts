/** One attribute of a certificate's subject, such as its common name. */
export interface X500Attribute {
  readonly type: string;
  readonly value: string;
}

/**
 * All four patterns are sticky (`y`): a match has to begin exactly at `lastIndex`, so no text can
 * be skipped unnoticed.
 */
const TYPE = /[ \t]*(\d[\d.]*|[\dA-Za-z]+)[ \t]*=[ \t]*/y;
const QUOTED_VALUE = /"((?:[^"\\]|\\.)*)"/sy;
const PLAIN_VALUE = /((?:[^,+\\]|\\.)*)/sy;
/**
 * At the end of the text the group captures an empty string, which tells a finished name from a
 * failed match.
 */
const SEPARATOR = /[ \t]*([,+]|$)/y;

/**
 * Parses a distinguished name in text form (RFC 4514). Undefined if the text is not such a name.
 */
export function parseX500AttributeValues(dn: string): readonly X500Attribute[] | undefined {
  const attributes: X500Attribute[] = [];
  let place = 0;
  // Moves `place` past a match and returns its first group. After a failure `place` stays where it
  // was.
  const take = (pattern: RegExp) => {
    pattern.lastIndex = place;
    const match = pattern.exec(dn);
    place = match ? pattern.lastIndex : place;
    return match?.[1];
  };
  while (true) {
    const type = take(TYPE);
    if (type === undefined) return undefined;
    const isQuoted = dn[place] === '"';
    const value = take(isQuoted ? QUOTED_VALUE : PLAIN_VALUE);
    if (value === undefined) return undefined;
    attributes.push({ type, value: isQuoted ? unescapeQuoted(value) : unescapePlain(value) });
    // After a comma or plus sign another attribute must follow, so `CN=a,` gives undefined.
    const separator = take(SEPARATOR);
    if (separator === undefined) return undefined;
    if (separator === '') return attributes;
  }
}

function unescapeQuoted(value: string): string {
  return value.replaceAll(/\\(.)/gs, '$1');
}

function unescapePlain(value: string): string {
  // Two hexadecimal digits are tried before a single character, so `\2C` becomes a comma and `\,`
  // does too.
  return value
    .replaceAll(/\\(?:([\dA-Fa-f]{2})|(.))/gs, (_match, hex?: string, character = '') =>
      hex === undefined ? character : String.fromCharCode(Number.parseInt(hex, 16)),
    )
    .trimEnd();
}
