import { z } from 'zod';
import type { FirmProfile } from '#archive-parser/records/firm/firmProfileRules.ts';
import type { FirmIntakeTemplate } from '#archive-parser/records/firm/intakeTemplateRules.ts';
import type { PacketConfig } from '#archive-parser/records/firm/packetConfigRules.ts';
import { libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

const planId = z.string().min(1);

/** The firm's settings for all its clients, and the packet settings of each plan. */
export const firmSettingsChannels = {
  /** Null until a profile was stored. */
  getFirmProfile: libraryRead('desktop:library:get-firm-profile').answers<FirmProfile | null>(),
  /** Replaces the whole profile. */
  setFirmProfile: libraryWrite(
    'desktop:library:set-firm-profile',
    recordInput<FirmProfile>(),
  ).answers<FirmProfile>(),
  getFirmIntakeTemplates: libraryRead('desktop:library:get-firm-intake-templates').answers<
    readonly FirmIntakeTemplate[]
  >(),
  /** Replaces the whole list. */
  setFirmIntakeTemplates: libraryWrite(
    'desktop:library:set-firm-intake-templates',
    recordInput<readonly FirmIntakeTemplate[]>(),
  ).answers<readonly FirmIntakeTemplate[]>(),
  /** Null until settings for the plan were stored. */
  loadPacketConfig: libraryRead(
    'desktop:library:load-packet-config',
    planId,
  ).answers<PacketConfig | null>(),
  setPacketConfig: libraryWrite(
    'desktop:library:set-packet-config',
    planId,
    recordInput<PacketConfig>(),
  ).answers<PacketConfig>(),
};
