import { z } from 'zod';
import type {
  RecordGovernanceChange,
  RecordGovernanceSettings,
} from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import { libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

/** Who may sign a firm's plan records, and how long their contents are kept. */
export const recordGovernanceChannels = {
  /** Null until the first record or the first change. */
  getRecordGovernanceSettings: libraryRead(
    'desktop:library:get-record-governance-settings',
  ).answers<RecordGovernanceSettings | null>(),
  /** Where it would leave fewer than two advisers who sign, the change waits for another one's word. */
  setRecordGovernanceSettings: libraryWrite(
    'desktop:library:set-record-governance-settings',
    recordInput<RecordGovernanceChange>(),
  ).answers<RecordGovernanceSettings>(),
  confirmRecordGovernanceProposal: libraryWrite(
    'desktop:library:confirm-record-governance-proposal',
    z.int().min(1),
  ).answers<RecordGovernanceSettings>(),
  /** Takes over those of a backup, where the library has none. */
  restoreRecordGovernanceSettings: libraryWrite(
    'desktop:library:restore-record-governance-settings',
    recordInput<unknown>(),
  ).answers<RecordGovernanceSettings>(),
};
