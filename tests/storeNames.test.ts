import { expect, test } from 'vitest';
import { storeName } from '#adviser-ui/offboarding/offboardingTexts.ts';
import { STORE_IDS } from '#archive-parser/archive/stores.ts';

test('whoever removes a client reads a name for everything that goes', () => {
  const unnamed = STORE_IDS.filter((id) => storeName(id) === id.replaceAll('-', ' '));
  // The store of scans needs no name, because `countsThatGo` leaves it out: a scan may cover other
  // clients, too.
  expect(unnamed).toEqual(['scan-sessions']);
});
