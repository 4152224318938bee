import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  type BackupSettings,
  isBackupSettingsBody,
  normalizeBackupSettings,
} from '#archive-parser/records/firm/backupSettingsRules.ts';
import {
  type FirmProfile,
  isFirmProfileBody,
  sanitizeFirmProfile,
} from '#archive-parser/records/firm/firmProfileRules.ts';
import {
  type FirmIntakeTemplate,
  sanitizeFirmIntakeTemplates,
} from '#archive-parser/records/firm/intakeTemplateRules.ts';
import {
  type PacketConfig,
  sanitizePacketConfig,
} from '#archive-parser/records/firm/packetConfigRules.ts';
import { isRecordId } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import { LIBRARY_META_KEYS, PACKET_CONFIG_META_PREFIX } from '../../sealedDatabase/libraryMeta.ts';
import { admitListed, type ImportOutcome } from '../database/importRecords.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { hasRow } from '../database/recordTable.ts';
import { sealedSetting } from '../database/sealedColumn.ts';

const FIRM_TEMPLATES_BODY_VERSION = 1;

/**
 * The firm's profile, intake templates and backup settings, and the packet settings of each plan.
 * Reading a damaged setting throws or returns "corrupted". If it counted as missing, it would soon
 * be overwritten.
 */
export function firmSettingsStore(port: StorePort) {
  const profile = sealedSetting<FirmProfile>(port, LIBRARY_META_KEYS.firmProfile, {
    read: (value) => (isFirmProfileBody(value) ? value : null),
    unreadable: 'invalid firm profile',
  });
  const backupSettings = sealedSetting<BackupSettings>(port, LIBRARY_META_KEYS.backupSettings, {
    read: (value) => (isBackupSettingsBody(value) ? value : null),
    unreadable: 'invalid backup settings',
  });
  const templates = sealedSetting<StoredTemplates>(port, LIBRARY_META_KEYS.firmIntakeTemplates, {
    read: readTemplates,
    unreadable: 'invalid firm intake templates',
  });
  const packetOf = (planId: string) =>
    sealedSetting<PacketConfig>(port, PACKET_CONFIG_META_PREFIX + planId, {
      read: sanitizePacketConfig,
      unreadable: 'invalid packet config',
    });

  const getFirmIntakeTemplates = (): Answer<readonly FirmIntakeTemplate[], 'corrupted'> =>
    orNull(() => answer(templates.get()?.templates ?? [])) ?? refuse('corrupted');

  const setTemplates = (all: readonly FirmIntakeTemplate[]) =>
    templates.set({ bodyVersion: FIRM_TEMPLATES_BODY_VERSION, templates: all });

  return {
    /** Null until one was stored. */
    getFirmProfile: () => profile.get(),

    setFirmProfile(input: unknown): Answer<FirmProfile, 'invalid_input'> {
      const next = sanitizeFirmProfile(input);
      if (!next) return refuse('invalid_input');
      profile.set(next);
      return answer(next);
    },

    getFirmIntakeTemplates,

    /** Replaces the whole list. */
    setFirmIntakeTemplates(input: unknown): Answer<readonly FirmIntakeTemplate[], 'invalid_input'> {
      const next = sanitizeFirmIntakeTemplates(input);
      if (!next) return refuse('invalid_input');
      setTemplates(next);
      return answer(next);
    },

    /** Imports one template from an archive. */
    importFirmIntakeTemplate: (entry: unknown): ImportOutcome =>
      admitListed({
        store: 'firm-intake-templates',
        entry: sanitizeFirmIntakeTemplates([entry])?.[0],
        listed: getFirmIntakeTemplates(),
        isList: (all): all is FirmIntakeTemplate[] => sanitizeFirmIntakeTemplates(all) !== null,
        set: setTemplates,
      }),

    getPacketConfig: (planId: string) => packetOf(planId).get(),

    setPacketConfig(
      planId: unknown,
      input: unknown,
    ): Answer<PacketConfig, 'invalid_input' | 'not_found'> {
      const next = sanitizePacketConfig(input);
      if (!next || !isRecordId(planId)) return refuse('invalid_input');
      return port.transact(() => {
        // Settings without a plan would never be deleted.
        if (!hasRow(port, 'plans', planId)) return refuse('not_found');
        packetOf(planId).set(next);
        return answer(next);
      });
    },

    /** Null if none were stored yet. */
    getBackupSettings: () => backupSettings.get(),

    setBackupSettings(input: unknown): BackupSettings {
      const next = normalizeBackupSettings(input);
      backupSettings.set(next);
      return next;
    },
  };
}

interface StoredTemplates {
  readonly bodyVersion: number;
  readonly templates: readonly FirmIntakeTemplate[];
}

function readTemplates(value: unknown): StoredTemplates | null {
  if (!isPlainRecord(value)) return null;
  const bodyVersion = value['bodyVersion'] ?? FIRM_TEMPLATES_BODY_VERSION;
  if (typeof bodyVersion !== 'number' || !(bodyVersion <= FIRM_TEMPLATES_BODY_VERSION)) return null;
  const templates = sanitizeFirmIntakeTemplates(value['templates']);
  return templates && { bodyVersion, templates };
}
