/** A name as it was entered, or other words where there is none. */
export function named(name: string | null, fallback: string): string {
  return name === null || name.trim() === '' ? fallback : name;
}
