import type { Application } from '#platform/application.ts';

/** The longest that a quit waits for stores that still write. */
export const SEALED_STORE_QUIT_DRAIN_MS = 5_000;

/**
 * Keeps the program from quitting until all `drains` have settled, so that no sealed write is cut
 * off. After `SEALED_STORE_QUIT_DRAIN_MS`, the program ends all the same.
 */
export function holdQuitForDrains(
  application: Pick<Application, 'onQuitRequested' | 'quit'>,
  drains: readonly (() => Promise<void>)[],
): void {
  let state: 'idle' | 'draining' | 'drained' = 'idle';
  application.onQuitRequested(async ({ hold }) => {
    if (state === 'drained') return;
    hold();
    if (state === 'draining') return;
    state = 'draining';
    await settledInTime(drains);
    state = 'drained';
    application.quit();
  });
}

async function settledInTime(drains: readonly (() => Promise<void>)[]): Promise<void> {
  const tooLate = Promise.withResolvers<void>();
  const timer = setTimeout(tooLate.resolve, SEALED_STORE_QUIT_DRAIN_MS);
  await Promise.race([
    Promise.allSettled(drains.map((drain) => Promise.try(drain))),
    tooLate.promise,
  ]);
  clearTimeout(timer);
}
