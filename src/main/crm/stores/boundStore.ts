/**
 * A store that its holders may keep: each call reaches the one that is bound then, since removing a
 * firm's data puts another in its place.
 */
export function bindable<Store extends object>(
  first: Store,
): { readonly store: Store; bind(next: Store): void } {
  let bound = first;
  return {
    store: new Proxy(first, { get: (_first, operation) => Reflect.get(bound, operation) }),
    bind(next) {
      bound = next;
    },
  };
}
