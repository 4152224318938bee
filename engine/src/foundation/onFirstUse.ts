/**
 * Makes a thing when it is first asked for. For the formatters of the language: the first of each kind
 * takes up to 20 ms, and a start that writes no number or day should not wait for it.
 */
export function onFirstUse<Thing extends object>(make: () => Thing): () => Thing {
  let thing: Thing | undefined;
  return () => {
    thing ??= make();
    return thing;
  };
}
