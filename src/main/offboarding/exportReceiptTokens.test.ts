import { expect, test } from 'vitest';
import { FakeWindow } from '../testing/fakeWindow.ts';
import { createExportReceiptTokenStore, requireFreshExportReceipt } from './exportReceiptTokens.ts';

const window = new FakeWindow({ bounds: {} } as never);
const made = {
  window,
  exportId: 'export',
  fileName: 'all.zqcomplete',
  destinationPath: '/all.zqcomplete',
  manifestSha256: 'a',
  generation: { library: 3, audit: 4 },
  scope: { kind: 'firm' },
  attestedFirmName: 'Lee',
} as const;

test('an export counts for half an hour, and is gone a millisecond later', () => {
  let now = 1_000;
  const tokens = createExportReceiptTokenStore(() => now);
  const session = tokens.issue(made);
  expect(session.token).toMatch(/^[0-9a-f]{48}$/);
  now += 30 * 60_000;
  expect(tokens.get(session.token)).toBe(session);
  now += 1;
  expect(tokens.get(session.token)).toBeUndefined();
  now -= 1;
  expect(tokens.get(session.token)).toBeUndefined();
});

test('an export counts for its window and the library that it holds', () => {
  const session = createExportReceiptTokenStore().issue(made);
  const { generation } = made;
  expect(requireFreshExportReceipt(session, { ...generation }, window)).toBe(session);
  const stale = [
    [undefined, generation, window],
    [session, generation, new FakeWindow({ bounds: {} } as never)],
    [session, { ...generation, library: 4 }, window],
    [session, { ...generation, audit: 5 }, window],
  ] as const;
  for (const [held, current, asking] of stale) {
    expect(() => requireFreshExportReceipt(held, current, asking)).toThrow(
      'export_stale_regenerate_required',
    );
  }
});
