const dayAndTime = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

/** When something was last changed, on the clock of whoever reads it. Empty where nobody knows. */
export function formatUpdated(iso: string): string {
  const time = Date.parse(iso);
  return Number.isNaN(time) ? '' : dayAndTime.format(time);
}
