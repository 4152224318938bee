/**
 * Returns a store that callers may keep. Each call goes to the store that was bound last, because
 * another one takes over when a firm's data is deleted.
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
