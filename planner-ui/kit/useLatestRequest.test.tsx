import { expect, test } from 'vitest';
import { render } from './renderForTest.tsx';
import { useLatestRequest } from './useLatestRequest.ts';

type Guard = ReturnType<typeof useLatestRequest>;

function Screen({ onShown }: { readonly onShown: (guard: Guard) => void }) {
  onShown(useLatestRequest());
  return null;
}

test.each<[string, (guard: Guard) => unknown]>([
  ['something newer was asked', ({ begin }) => begin()],
  ['it was given up', ({ invalidate }) => invalidate()],
  ['its screen has gone', () => render(null)],
])('an answer is wanted until %s', async (_what, happens) => {
  const guard = await new Promise<Guard>((resolve) => {
    render(<Screen onShown={resolve} />);
  });
  const isWanted = guard.begin();
  expect(isWanted()).toBe(true);
  happens(guard);
  await expect.poll(isWanted).toBe(false);
});
