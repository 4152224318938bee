/*
 * Answers the window's requests about record governance from the store. Three changes, namely
 * saving settings, confirming a proposal and restoring settings, also pass on the acting adviser
 * as the one responsible.
 */
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import { recordGovernanceChannels } from '#window-bridge/library/recordGovernanceApi.ts';
import { defineHandlers, type HandlerContext } from './defineHandlers.ts';

export function registerRecordGovernanceHandlers(context: HandlerContext): void {
  const options = { failureCode: 'library-plan-records-failed', isSigned: true } as const;
  defineHandlers(context, recordGovernanceChannels, options, (store, { adviser }) => {
    // Never null in a change, because changes are refused while no adviser is known.
    const actor = adviser as AdvisorIdentity;
    // These entries must follow the spread. Before it, the store's own methods would replace them
    // and run without the adviser.
    return {
      ...store,
      setRecordGovernanceSettings: (input) => store.saveRecordGovernanceSettings(input, actor),
      confirmRecordGovernanceProposal: (revision) =>
        store.confirmStoredRecordGovernanceProposal(revision, actor),
      restoreRecordGovernanceSettings: (document) =>
        store.restoreRecordGovernanceSettingsFromBackup(document, actor),
    };
  });
}
