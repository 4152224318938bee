import { useState } from 'react';
import type { Refusal } from '#archive-parser/records/answers.ts';
import type {
  PacketConfig,
  PacketRecommendation,
} from '#archive-parser/records/firm/packetConfigRules.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import {
  PACKET_BLOCK_IDS,
  PINNED_BLOCKS,
  persistentPacketBlocks,
  toggleIncludedBlock,
} from './packetBlocks.ts';
import { firmDefaultBlocks, type Packet } from './readPacket.ts';

/**
 * The blocks and recommendations in a plan's packet. Each change is stored at once, unless the
 * stored configuration could not be read.
 */
export function usePacketConfig(
  { plan, config: first, isConfigUnreadable }: Packet,
  library: LibraryApi,
  tell: (notice: string) => void,
) {
  const [config, setConfig] = useState(first);
  const { includedBlocks } = config;

  async function persist(next: PacketConfig): Promise<void> {
    setConfig(next);
    if (isConfigUnreadable) {
      return tell(
        'What was stored of this packet could not be read, so changes hold only until you leave. Open it again to have another try.',
      );
    }
    const stored = await library.setPacketConfig(plan.id, {
      ...next,
      includedBlocks: persistentPacketBlocks(next.includedBlocks),
    });
    if (!stored.ok) {
      tell(`This packet could not be stored (${stored.reason}). The next change tries again.`);
    }
  }

  return {
    config,
    toggle: (id: string) =>
      persist({
        ...config,
        includedBlocks: toggleIncludedBlock(PACKET_BLOCK_IDS, includedBlocks, id, PINNED_BLOCKS),
      }),
    setRecommendations: (next: readonly PacketRecommendation[]) =>
      persist({ ...config, recommendations: next }),
    saveAsFirmDefault: async () => {
      const notice = await saveAsFirmDefault(library, includedBlocks);
      if (notice) tell(notice);
    },
  };
}

/**
 * Changes only `defaultPacket`. The rest of the firm's profile is read again first, so that newer
 * changes to it are kept.
 */
async function saveAsFirmDefault(
  library: LibraryApi,
  includedBlocks: readonly string[],
): Promise<string | null> {
  const profile = await library.getFirmProfile();
  if (!profile.ok) return refusalText(profile);
  if (!profile.value) return null;
  const saved = await library.setFirmProfile({
    ...profile.value,
    defaultPacket: { includedBlocks: firmDefaultBlocks(includedBlocks) },
  });
  return saved.ok
    ? 'Saved as the firm default — new plan packets start from this block selection.'
    : refusalText(saved);
}

const refusalText = ({ reason }: Refusal): string => `Could not save the firm default (${reason}).`;
