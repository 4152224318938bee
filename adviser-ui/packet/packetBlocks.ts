import type { PacketConfig } from '#archive-parser/records/firm/packetConfigRules.ts';
import type { ReportBlockId } from '#report-model/reportBlocks.ts';

type PacketBlockId = ReportBlockId | 'household-map' | typeof MEETING_DECISIONS;

/** They hold private notes. */
export const MEETING_DECISIONS = 'meeting-decisions';

/** In the order of the pages. No plan keeps what the optimizer found, so there is nothing of it to show. */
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

/** No packet leaves the firm without them. */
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
  /** Joins what is chosen. */
  records: [MEETING_DECISIONS],
} as const satisfies Record<string, readonly PacketBlockId[]>;

export const defaultConfig = (): PacketConfig => ({
  includedBlocks: PRESETS.client,
  recommendations: [],
});

/** What a selection may hold while it is kept: with private notes in it, the next client's packet would print them. */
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

/** The selection in its order. Blocks that only a later version knows stay, behind all others. */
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
