import type { PacketConfig } from '#archive-parser/records/firm/packetConfigRules.ts';
import type { ReportBlockId } from '#report-model/reportBlocks.ts';

type PacketBlockId = ReportBlockId | 'household-map' | typeof MEETING_DECISIONS;

/** This block holds private notes, so only packets for the firm's records contain it. */
export const MEETING_DECISIONS = 'meeting-decisions';

/**
 * The blocks, roughly in the order in which the packet shows them. `modeled-findings` is missing,
 * because no plan stores what the optimizer found.
 */
export const PACKET_BLOCKS: readonly { readonly id: PacketBlockId; readonly label: string }[] = [
  { id: 'headline-results', label: 'The answer' },
  { id: 'chart-data', label: 'Balances, income and spending' },
  { id: 'household', label: 'Household' },
  { id: 'income-sources', label: 'Income' },
  { id: 'accounts', label: 'Accounts' },
  { id: 'household-map', label: 'Household map' },
  { id: 'advisor-recommendations', label: 'Recommendations' },
  { id: 'assumptions', label: 'Assumptions' },
  { id: 'modeling-notes', label: 'Modeling notes' },
  { id: MEETING_DECISIONS, label: 'Meeting decisions' },
  { id: 'inherited-schedules', label: 'Inherited accounts' },
  { id: 'aca-ledger', label: 'Marketplace health insurance' },
  { id: 'year-ledger', label: 'Tax, and year by year' },
  { id: 'parameter-sources', label: 'Where the law’s figures come from' },
  { id: 'disclosures', label: 'Please note' },
];

export const PACKET_BLOCK_IDS: readonly string[] = PACKET_BLOCKS.map(({ id }) => id);

/** Blocks that every packet contains. */
export const PINNED_BLOCKS: readonly string[] = ['disclosures'];

export const PRESETS = {
  client: [
    'headline-results',
    'chart-data',
    'household',
    'income-sources',
    'accounts',
    'household-map',
    'advisor-recommendations',
    'assumptions',
    'disclosures',
  ],
  /** Added to the chosen blocks if the packet is for the firm's records. */
  records: [MEETING_DECISIONS],
} as const satisfies Record<string, readonly PacketBlockId[]>;

export const defaultConfig = (): PacketConfig => ({
  includedBlocks: PRESETS.client,
  recommendations: [],
});

/**
 * The blocks of a selection that may be stored. Meeting decisions are left out, because otherwise
 * the next packet for the client would print their private notes.
 */
export const persistentPacketBlocks = (includedBlocks: readonly string[]): readonly string[] =>
  includedBlocks.filter((id) => id !== MEETING_DECISIONS);

export function toggleIncludedBlock(
  knownIds: readonly string[],
  includedBlocks: readonly string[],
  id: string,
  alwaysIncluded: readonly string[] = [],
): readonly string[] {
  const toggled = includedBlocks.includes(id)
    ? includedBlocks.filter((included) => included !== id)
    : [...includedBlocks, id];
  return canonicalizeSelection(knownIds, toggled, alwaysIncluded);
}

export const applyPresetBlocks = (
  knownIds: readonly string[],
  includedBlocks: readonly string[],
  preset: readonly string[],
  alwaysIncluded: readonly string[],
): readonly string[] =>
  canonicalizeSelection(knownIds, [...includedBlocks, ...preset], alwaysIncluded);

/**
 * Sorts the chosen blocks and those of `alwaysIncluded` in the order of `knownIds`. Blocks that
 * only a later version knows are kept at the end.
 */
export function canonicalizeSelection(
  knownIds: readonly string[],
  includedBlocks: readonly string[],
  alwaysIncluded: readonly string[],
): readonly string[] {
  const chosen = new Set([...includedBlocks, ...alwaysIncluded]);
  return [...knownIds.filter((id) => chosen.has(id)), ...unknownBlockIds(knownIds, [...chosen])];
}

export const unknownBlockIds = (
  knownIds: readonly string[],
  includedBlocks: readonly string[],
): readonly string[] => includedBlocks.filter((id) => !knownIds.includes(id));
