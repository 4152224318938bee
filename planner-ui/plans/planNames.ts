/** In UTF-16 units, like the `maxLength` of a field. */
export const PLAN_NAME_MAX_LENGTH = 120;
export const PLAN_NAME_TITLE_MAX_LENGTH = 60;

/**
 * Cuts a longer name to at most `max` UTF-16 units, but not through anything that looks like one
 * character, such as an emoji.
 */
export function cutToUnits(name: string, max: number): string {
  if (name.length <= max) return name;
  let end = 0;
  for (const { index, segment } of new Intl.Segmenter().segment(name)) {
    if (index + segment.length > max) break;
    end = index + segment.length;
  }
  return name.slice(0, end).trimEnd();
}

export function clampPlanName(name: string): string {
  return cutToUnits(name, PLAN_NAME_MAX_LENGTH);
}

/** A default name that is not among `taken`. */
export function newPlanName(taken: readonly string[]): string {
  const names = new Set(taken);
  let name = 'My plan';
  for (let count = 2; names.has(name); count += 1) name = `My plan ${count}`;
  return name;
}

export function duplicateNameDefault(source: string): string {
  return clampPlanName(`Copy of ${source}`);
}

export function duplicateNameFor(entered: string, source: string): string {
  return clampPlanName(entered.trim()) || duplicateNameDefault(source);
}

export function planNameForTitle(name: string): string {
  if (name.length <= PLAN_NAME_TITLE_MAX_LENGTH) return name;
  return `${cutToUnits(name, PLAN_NAME_TITLE_MAX_LENGTH)}…`;
}
