import { expect, test } from 'vitest';
import { servicePage } from './serviceWords.ts';

test('a list ends with an empty page, however many the service counts', () => {
  const meta = { total_pages: 1_000_000_000 };
  expect(servicePage({ contacts: [{ id: 1 }], meta }, 'contacts').pages).toBe(meta.total_pages);
  expect(servicePage({ contacts: [], meta }, 'contacts').pages).toBe(1);
});
