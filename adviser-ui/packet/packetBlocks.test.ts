import { expect, test } from 'vitest';
import { REPORT_BLOCK_IDS } from '#report-model/reportBlocks.ts';
import {
  applyPresetBlocks,
  PACKET_BLOCK_IDS,
  PINNED_BLOCKS,
  PRESETS,
  persistentPacketBlocks,
  toggleIncludedBlock,
} from './packetBlocks.ts';

const toggle = (blocks: readonly string[], id: string) =>
  toggleIncludedBlock(PACKET_BLOCK_IDS, blocks, id, PINNED_BLOCKS);

test('a block of the report is missing only where no plan keeps it', () => {
  const missing = REPORT_BLOCK_IDS.filter((id) => !PACKET_BLOCK_IDS.includes(id));
  expect(missing).toEqual(['modeled-findings']);
});

test('a selection keeps its order, what must be in it, and blocks of a later version', () => {
  const first = toggle(['of-later', 'accounts'], 'headline-results');
  expect(first).toEqual(['headline-results', 'accounts', 'disclosures', 'of-later']);
  expect(toggle(first, 'accounts')).toEqual(['headline-results', 'disclosures', 'of-later']);
  expect(toggle(first, 'disclosures')).toEqual(first);
});

test('private notes join what is chosen, and are never kept with it', () => {
  const chosen = ['accounts', 'of-later'];
  const records = applyPresetBlocks(PACKET_BLOCK_IDS, chosen, PRESETS.records, PINNED_BLOCKS);
  expect(records).toEqual(['accounts', 'meeting-decisions', 'disclosures', 'of-later']);
  expect(persistentPacketBlocks(records)).toEqual(['accounts', 'disclosures', 'of-later']);
});
