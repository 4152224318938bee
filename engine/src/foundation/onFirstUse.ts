/**
 * Creates an object when it is first needed, and keeps it. It is meant for the formatters of
 * `Intl`: creating the first of them takes tens of milliseconds, which would delay a start that
 * formats no number or date.
 */
export function onFirstUse<Thing extends object>(make: () => Thing): () => Thing {
  let thing: Thing | undefined;
  return () => {
    thing ??= make();
    return thing;
  };
}
