import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  type AdvisorIdentity,
  parseAdvisorIdentity,
} from '#archive-parser/records/firm/advisorIdentity.ts';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import type { Messages } from '#platform/messages.ts';
import { type AdviserState, adviserChannels } from '#window-bridge/adviserApi.ts';
import { ADVISERS_FILENAME, libraryKindOf } from '../auditLedger/libraryKind.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import { createSealedDocument, type RecordCodec } from '../keys/sealedDocument.ts';
import { sealedFile } from '../keys/sealedFile.ts';

export type Advisers = ReturnType<typeof createAdvisers>;

interface KnownAdvisers {
  known: readonly AdvisorIdentity[];
  actingId: string | null;
}

interface EnteredIdentity {
  readonly accountId?: string | undefined;
  readonly displayName: string;
  readonly email: string;
}

/**
 * The advisers who work at this computer. They are stored outside the library, so that they are
 * known while it is closed. There may be several, because one may have to approve what another has
 * done.
 */
export function createAdvisers(userDataFolder: string, codec: RecordCodec) {
  const file = join(userDataFolder, ADVISERS_FILENAME);
  const document = createSealedDocument<KnownAdvisers>({
    persistence: sealedFile(file),
    codec,
    model: {
      empty: () => ({ known: [], actingId: null }),
      parse: (text) => readKnownAdvisers(parseJson(text)),
      clone: (advisers) => ({ ...advisers }),
      serialize: (advisers) => JSON.stringify(advisers),
    },
  });

  function current(): KnownAdvisers {
    // Removing a firm from this computer deletes the file.
    if (document.current().known.length > 0 && !existsSync(file)) document.reset();
    return document.current();
  }

  function actingAdviser(): AdvisorIdentity | null {
    const { known, actingId } = current();
    return known.find(({ accountId }) => accountId === actingId) ?? null;
  }

  async function getState(): Promise<Answer<AdviserState>> {
    await document.ensureLoaded();
    const state = document.state();
    if (state !== 'ok') return refuse(state === 'unavailable' ? 'key_unavailable' : 'corrupted');
    return answer({
      acting: actingAdviser(),
      known: current().known,
      libraryKind: libraryKindOf(userDataFolder),
    });
  }

  async function change(
    edit: (advisers: KnownAdvisers) => 'not_found' | null,
  ): Promise<Answer<AdviserState>> {
    const before = await getState();
    if (!before.ok) return before;
    try {
      const reason = await document.transact((advisers, markChanged) => {
        const refusal = edit(advisers);
        if (!refusal) markChanged();
        return refusal;
      });
      return reason ? refuse(reason) : await getState();
    } catch {
      // The key store cannot seal, or the disk cannot be written to.
      return refuse('storage_error');
    }
  }

  return {
    whenLoaded: () => document.ensureLoaded(),
    actingAdviser,
    getState,

    /**
     * Adds an adviser, or changes a known one. A new adviser becomes the acting one only if there
     * is none, so that a colleague can go on working.
     */
    async saveIdentity({ accountId, displayName, email }: EnteredIdentity) {
      const identity = parseAdvisorIdentity({
        accountId: (accountId ?? randomUUID()).toLowerCase(),
        displayName: displayName.trim(),
        email: email.trim(),
      });
      if (!identity) return refuse('invalid_input');
      return change((advisers) => {
        const isSame = (other: AdvisorIdentity) => other.accountId === identity.accountId;
        if (advisers.known.some(isSame)) {
          advisers.known = advisers.known.map((other) => (isSame(other) ? identity : other));
        } else {
          const isSomebodyActing = advisers.known.some(
            (other) => other.accountId === advisers.actingId,
          );
          advisers.known = [...advisers.known, identity];
          if (!isSomebodyActing) advisers.actingId = identity.accountId;
        }
        return null;
      });
    },

    actAs: (accountId: string) =>
      change((advisers) => {
        if (!advisers.known.some((adviser) => adviser.accountId === accountId)) return 'not_found';
        advisers.actingId = accountId;
        return null;
      }),
  };
}

/**
 * Registers the handlers of `desktop.adviser`. Calls `onSaved` after `saveIdentity`, because the
 * first adviser makes the library a firm's.
 */
export function registerAdviserHandlers(
  messages: Messages,
  advisers: Advisers,
  onSaved: () => void,
): void {
  handleTrusted(messages, adviserChannels, {
    getState: () => advisers.getState(),
    async saveIdentity(_sender, identity) {
      const saved = await advisers.saveIdentity(identity);
      onSaved();
      return saved;
    },
    actAs: (_sender, accountId) => advisers.actAs(accountId),
  });
}

function readKnownAdvisers(value: unknown): KnownAdvisers | null {
  if (!isPlainRecord(value) || !Array.isArray(value['known'])) return null;
  const known = value['known'].map(parseAdvisorIdentity).filter((adviser) => adviser !== null);
  const { actingId } = value;
  if (known.length !== value['known'].length) return null;
  return { known, actingId: typeof actingId === 'string' ? actingId : null };
}
