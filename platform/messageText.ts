/**
 * The text form in which values travel between the desktop process and its pages: JSON, with a list
 * of the values that JSON would lose, and their places. These are absent values, bytes, and numbers
 * such as infinity.
 */

type Place = readonly (string | number)[];
/**
 * The place is the path from the message's value to the member. It is empty if the value itself is
 * special.
 */
type Special =
  | readonly [place: Place, kind: 'absent']
  | readonly [place: Place, kind: 'bytes', base64: string]
  | readonly [place: Place, kind: 'number', text: string];

/**
 * `collectSpecials` goes first and throws for what cannot be carried. Null then holds the place of
 * an undefined member: `{ a: undefined, b: 1 }` becomes
 * `{"specials":[[["a"],"absent"]],"value":{"a":null,"b":1}}`.
 */
export function writeMessage(value: unknown): string {
  const specials: Special[] = [];
  collectSpecials(value, [], specials);
  if (specials.length === 0) return JSON.stringify({ value });
  return JSON.stringify({ specials, value }, (_key, member) => (isSpecial(member) ? null : member));
}

/**
 * Puts the listed values back into the parsed JSON. The walk stops one step early, because
 * replacing a member needs its holder: for the place `["b", 0]`, `holder` ends as the array `b`
 * and `name` as 0. For an empty place, `value` of the message itself is replaced.
 */
export function readMessage(text: string): unknown {
  const message = JSON.parse(text) as { value: unknown; specials?: Special[] };
  for (const [place, kind, data] of message.specials ?? []) {
    let holder: object = message;
    let name: string | number = 'value';
    for (const next of place) {
      holder = ownMember(holder, name) as object;
      name = next;
    }
    // The text may come from a page. `ownMember` throws unless the message itself has this member,
    // so that the page can change nothing else.
    ownMember(holder, name);
    // The member exists already and only its value changes, so it stays enumerable and keeps its
    // position.
    Reflect.defineProperty(holder, name, { value: specialValue(kind, data) });
  }
  return message.value;
}

/**
 * `place` is one array that grows and shrinks with the recursion, so each special needs a copy of
 * it. Counting through the indexes also visits the holes of an array, which are recorded as
 * absent.
 */
function collectSpecials(value: unknown, place: (string | number)[], specials: Special[]): void {
  if (isSpecial(value)) {
    specials.push(specialAt([...place], value));
  } else if (Array.isArray(value)) {
    for (let index = 0; index < value.length; index += 1) {
      place.push(index);
      collectSpecials(value[index], place, specials);
      place.pop();
    }
  } else if (isPlainRecord(value)) {
    for (const key of Object.keys(value)) {
      place.push(key);
      collectSpecials(value[key], place, specials);
      place.pop();
    }
  } else if (value !== null && !['string', 'number', 'boolean'].includes(typeof value)) {
    const what = typeof value === 'object' ? value.constructor.name : typeof value;
    throw new TypeError(`A message cannot carry a ${what}, at ${place.join('.') || 'its top'}`);
  }
}

/**
 * Instances of other classes are refused, because they would arrive as plain objects.
 */
function isPlainRecord(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/**
 * JSON would write NaN and the infinities as null, and -0 as 0.
 */
function isSpecial(value: unknown): value is undefined | number | Uint8Array {
  return (
    value === undefined ||
    value instanceof Uint8Array ||
    (typeof value === 'number' && (!Number.isFinite(value) || Object.is(value, -0)))
  );
}

/**
 * A template string would turn -0 into "0". `Number` reads "-0", "NaN" and "Infinity" back
 * correctly.
 */
function specialAt(place: Place, value: undefined | number | Uint8Array): Special {
  if (value === undefined) return [place, 'absent'];
  if (typeof value === 'number') return [place, 'number', Object.is(value, -0) ? '-0' : `${value}`];
  return [place, 'bytes', value.toBase64()];
}

function specialValue(kind: Special[1], data = ''): unknown {
  if (kind === 'absent') return undefined;
  return kind === 'bytes' ? Uint8Array.fromBase64(data) : Number(data);
}

/**
 * The types promise an object, but parsed text can hold anything, so null and plain values are
 * checked for as well.
 */
function ownMember(holder: object, name: string | number): unknown {
  if (typeof holder !== 'object' || holder === null || !Object.hasOwn(holder, name)) {
    throw new TypeError('A message names a place that it does not hold');
  }
  return (holder as Record<string | number, unknown>)[name];
}
