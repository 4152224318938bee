import { expect, test } from 'vitest';
import { createExportReceiptTokenStore, requireFreshExportReceipt } from './exportReceiptTokens.ts';

const made = {
  senderId: 'page',
  exportId: 'export',
  fileName: 'all.zqcomplete',
  destinationPath: '/all.zqcomplete',
  manifestSha256: 'a',
  generation: { library: 3, audit: 4 },
  scope: { kind: 'firm' },
  attestedFirmName: 'Lee',
} as const;

test('an export counts for half an hour, once, and is gone a millisecond later', () => {
  let now = 1_000;
  const tokens = createExportReceiptTokenStore(() => now);
  const [first, second] = [tokens.issue(made), tokens.issue(made)];
  expect(first.token).toMatch(/^[0-9a-f]{48}$/);
  now += 30 * 60_000;
  expect(tokens.take(first.token)).toBe(first);
  expect(tokens.take(first.token)).toBeUndefined();
  now += 1;
  expect(tokens.get(second.token)).toBeUndefined();
  now -= 1;
  expect(tokens.take(second.token)).toBeUndefined();
});

test('an export counts for its page and the library that it holds', () => {
  const session = createExportReceiptTokenStore().issue(made);
  const { generation } = made;
  expect(requireFreshExportReceipt(session, { ...generation }, 'page')).toBe(session);
  const stale = [
    [undefined, generation, 'page'],
    [session, generation, 'another page'],
    [session, { ...generation, library: 4 }, 'page'],
    [session, { ...generation, audit: 5 }, 'page'],
  ] as const;
  for (const [held, current, senderId] of stale) {
    expect(() => requireFreshExportReceipt(held, current, senderId)).toThrow(
      'export_stale_regenerate_required',
    );
  }
});
