import { expect, test } from 'vitest';
import { bindable } from './boundStore.ts';

test('whoever holds the store reaches the one that is bound', () => {
  const { store, bind } = bindable<{ size(): number }>({ size: () => 1 });
  const holder = { receipts: store };
  expect(holder.receipts.size()).toBe(1);
  bind({ size: () => 2 });
  expect(holder.receipts.size()).toBe(2);
});
