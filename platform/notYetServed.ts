/**
 * Stands for a part of the platform that this layer does not serve yet: whatever is read or called
 * there refuses with a sentence, so that nothing passes for done that was not.
 */
export function notYetServed<T extends object>(what: string): T {
  return new Proxy({} as T, {
    get(_target, member) {
      throw new Error(
        `The platform does not serve ${what} yet ("${String(member)}" was asked for)`,
      );
    },
  });
}
