import { z } from 'zod';
import type {
  RecordGovernanceChange,
  RecordGovernanceSettings,
} from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import { libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

/** Who may sign a firm's plan records, and how long their contents are kept. */
export const recordGovernanceChannels = {
  /** Null until the first plan record or the first change of these rules. */
  getRecordGovernanceSettings: libraryRead(
    'desktop:library:get-record-governance-settings',
  ).answers<RecordGovernanceSettings | null>(),
  /**
   * A change that leaves fewer than two of several active advisers takes effect only when another
   * adviser confirms it.
   */
  setRecordGovernanceSettings: libraryWrite(
    'desktop:library:set-record-governance-settings',
    recordInput<RecordGovernanceChange>(),
  ).answers<RecordGovernanceSettings>(),
  confirmRecordGovernanceProposal: libraryWrite(
    'desktop:library:confirm-record-governance-proposal',
    z.int().min(1),
  ).answers<RecordGovernanceSettings>(),
  /** Restores the rules from a backup, if the library has none. */
  restoreRecordGovernanceSettings: libraryWrite(
    'desktop:library:restore-record-governance-settings',
    recordInput<unknown>(),
  ).answers<RecordGovernanceSettings>(),
};
