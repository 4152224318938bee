const ORDINALS = [
  'first',
  'second',
  'third',
  'fourth',
  'fifth',
  'sixth',
  'seventh',
  'eighth',
  'ninth',
  'tenth',
];
const COUNTS = ['two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'];

/** Adds a number to identical warnings, so that two entries of a plan are not taken for one. */
export function numberIdenticalWarnings<Event extends { readonly warning: string }>(
  events: readonly Event[],
): Event[] {
  const identical = Map.groupBy(events, ({ warning }) => warning);
  return events.map((event) => {
    const alike = identical.get(event.warning) ?? [];
    if (alike.length < 2) return event;
    const place = alike.indexOf(event);
    const ordinal = ORDINALS[place] ?? `number ${place + 1}`;
    const count = COUNTS[alike.length - 2] ?? alike.length;
    const warning = `${event.warning} This is the ${ordinal} of ${count} identical entries.`;
    return { ...event, warning };
  });
}
