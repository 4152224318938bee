import { z } from 'zod';
import type {
  RecordGovernanceChange,
  RecordGovernanceSettings,
} from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import { libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

/**
 * The firm's rules for plan records: its directory of advisers, which determines whether a second
 * one has to approve, and how long contents are kept.
 */
export const recordGovernanceChannels = {
  /** Null until the first plan record is captured, or until these rules are saved or restored. */
  getRecordGovernanceSettings: libraryRead(
    'desktop:library:get-record-governance-settings',
  ).answers<RecordGovernanceSettings | null>(),
  /**
   * If at least two advisers are active, a change that leaves fewer than two takes effect only when
   * another adviser confirms it.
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
