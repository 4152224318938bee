import type { ApiOf } from '../channelTable.ts';
import { request } from '../channelTable.ts';
import { auditLedgerChannels } from './auditLedgerApi.ts';
import { baselineChannels } from './baselinesApi.ts';
import { clientAndPlanChannels } from './clientsAndPlansApi.ts';
import { backupSettingsChannels, completeBackupChannels } from './completeBackupsApi.ts';
import { configBackupChannels } from './configBackupsApi.ts';
import { firmSettingsChannels } from './firmSettingsApi.ts';
import { householdMapChannels } from './householdMapsApi.ts';
import { meetingDecisionChannels } from './meetingDecisionsApi.ts';
import { offboardingChannels } from './offboardingApi.ts';
import { planRecordChannels, planRecordsPackageChannels } from './planRecordsApi.ts';
import { recordGovernanceChannels } from './recordGovernanceApi.ts';
import { cpaMemoChannels, rolloverReviewChannels, taxChecklistChannels } from './taxRecordsApi.ts';

/** Methods that work even if no library is open. */
export const libraryStatusChannels = {
  /** Resolves once the library is open, or is known to stay closed. */
  getOpenStatus: request('desktop:library:get-open-status').answers<LibraryOpenStatus>(),
};

/** The methods of `desktop.library`. Each family of records has a table of its own. */
export const libraryChannels = {
  ...libraryStatusChannels,
  ...clientAndPlanChannels,
  ...baselineChannels,
  ...householdMapChannels,
  ...meetingDecisionChannels,
  ...taxChecklistChannels,
  ...cpaMemoChannels,
  ...rolloverReviewChannels,
  ...firmSettingsChannels,
  ...planRecordChannels,
  ...planRecordsPackageChannels,
  ...auditLedgerChannels,
  ...recordGovernanceChannels,
  ...backupSettingsChannels,
  ...completeBackupChannels,
  ...configBackupChannels,
  ...offboardingChannels,
};

export type LibraryApi = ApiOf<typeof libraryChannels>;

export type LibraryOpenStatus =
  { readonly ok: true } | { readonly ok: false; readonly reason: LibraryClosedReason };

/** Why the library is closed. It stays closed until the program is started again. */
export type LibraryClosedReason =
  /** There is no library yet, and no key store of this machine can keep its key now. */
  | 'no_key_store'
  /** The library's key is missing, or the key store does not open it. */
  | 'key_unavailable'
  | 'key_mismatch'
  | 'activation_recovery_blocked'
  | 'offboarding_recovery_blocked'
  | 'open_failed';
