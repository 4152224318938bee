/** Names a run of years: "1999", "1999 and 2000", "1999 through 2024". */
export function yearSpan(first: number, last: number): string {
  if (first === last) return String(first);
  return last === first + 1 ? `${first} and ${last}` : `${first} through ${last}`;
}
