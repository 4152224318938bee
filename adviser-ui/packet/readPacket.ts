import type { Answer } from '#archive-parser/records/answers.ts';
import type { FirmProfile } from '#archive-parser/records/firm/firmProfileRules.ts';
import type { PacketConfig } from '#archive-parser/records/firm/packetConfigRules.ts';
import type { MeetingDecisionSummary } from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { parseStoredPlan, StoredPlanError } from '../library/storedPlan.ts';
import { type Unread, unread } from '../library/unread.ts';
import {
  canonicalizeSelection,
  defaultConfig,
  PACKET_BLOCK_IDS,
  PINNED_BLOCKS,
  persistentPacketBlocks,
} from './packetBlocks.ts';

/** A plan, with the settings and records for its packet. */
export interface Packet {
  readonly ok: true;
  readonly plan: Plan;
  /** Null if the plan's client is unknown. */
  readonly householdName: string | null;
  readonly config: PacketConfig;
  /**
   * Whether the stored configuration could not be read. `config` then contains defaults, which must
   * not overwrite it.
   */
  readonly isConfigUnreadable: boolean;
  readonly decisions: Decisions;
}

/** The meeting decisions about this plan, newest first, or why there is no list of them. */
export type Decisions =
  { readonly ok: true; readonly value: readonly MeetingDecisionSummary[] } | Unread;

export async function readPacket(library: LibraryApi, planId: string): Promise<Packet | Unread> {
  try {
    const [stored, profile, storedConfig, plans, clients] = await Promise.all([
      library.loadPlan(planId),
      library.getFirmProfile(),
      library.loadPacketConfig(planId),
      library.listPlans(),
      library.listClients(),
    ]);
    if (!stored.ok) return unread(`Could not load the plan (${stored.reason}).`);
    const plan = parseStoredPlan(stored.value, 'This plan document');
    const clientId = plans.find(({ id }) => id === planId)?.clientId;
    return {
      ok: true,
      plan,
      householdName: clients.find(({ id }) => id === clientId)?.name ?? null,
      config: firstConfig(storedConfig, profile),
      isConfigUnreadable: !storedConfig.ok,
      decisions: await readDecisions(library, planId, clientId),
    };
  } catch (error) {
    return unread(
      error instanceof StoredPlanError
        ? error.message
        : 'The library could not be read, so this packet cannot be assembled.',
    );
  }
}

function firstConfig(
  stored: Answer<PacketConfig | null>,
  profile: Answer<FirmProfile | null>,
): PacketConfig {
  if (stored.ok && stored.value) {
    const { includedBlocks, recommendations } = stored.value;
    return { includedBlocks: persistentPacketBlocks(includedBlocks), recommendations };
  }
  const firmDefault = profile.ok ? profile.value?.defaultPacket : undefined;
  return firmDefault
    ? { includedBlocks: firmDefaultBlocks(firmDefault.includedBlocks), recommendations: [] }
    : defaultConfig();
}

/**
 * Turns a selection into the firm's default, which applies to packets without a selection of their
 * own.
 */
export const firmDefaultBlocks = (includedBlocks: readonly string[]): readonly string[] =>
  canonicalizeSelection(PACKET_BLOCK_IDS, persistentPacketBlocks(includedBlocks), PINNED_BLOCKS);

async function readDecisions(
  library: LibraryApi,
  planId: string,
  clientId: string | undefined,
): Promise<Decisions> {
  if (clientId === undefined) {
    return unread('The plan owner could not be verified, so the Records packet cannot be created.');
  }
  const listed = await library.listMeetingDecisions(clientId);
  if (!listed.ok) return unread(`Meeting decision records are unavailable (${listed.reason}).`);
  // A packet for the records must be complete, so one unreadable decision is enough to refuse it.
  if (listed.value.some(({ corrupted }) => corrupted)) {
    return unread(
      'One or more encrypted meeting decision records are unreadable. The Records packet cannot be created until the library is repaired.',
    );
  }
  const value = listed.value.filter(
    (decision) => decision.clientId === clientId && decision.proposalPlanId === planId,
  );
  return { ok: true, value };
}
