/*
 * Keeps a single sealed setting with the governance rules and passes every change through one
 * routine. That routine reads the current rules in a transaction, hands them to a rule function,
 * and stores the result if it is a new object. The rule functions get the acting adviser and the
 * time, and whatever they refuse is returned without a write.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import {
  applyRecordGovernanceMutation,
  confirmRecordGovernanceProposal,
  restoredRecordGovernanceSettings,
  seedRecordGovernanceSettings,
} from '#archive-parser/records/planRecords/recordGovernanceRules.ts';
import {
  directoryAndRetentionFromBackup,
  parseRecordGovernanceSettings,
  type RecordGovernanceSettings,
} from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import { orNull } from '../../sealedDatabase/corruptRecord.ts';
import { LIBRARY_META_KEYS } from '../../sealedDatabase/libraryMeta.ts';
import type { StorePort } from '../database/libraryCore.ts';
import { sealedSetting } from '../database/sealedColumn.ts';

/**
 * The firm's rules for plan records. While they are damaged, every change is refused, so that
 * nothing can replace them.
 */
export function recordGovernanceStore(port: StorePort) {
  const settings = sealedSetting<RecordGovernanceSettings>(
    port,
    LIBRARY_META_KEYS.recordGovernanceSettings,
    { read: parseRecordGovernanceSettings, unreadable: 'invalid record governance settings' },
  );

  /** Null until the first record is captured, or the rules are saved or restored. */
  const getRecordGovernanceSettings = (): Answer<RecordGovernanceSettings | null, 'corrupted'> =>
    orNull(() => answer(settings.get())) ?? refuse('corrupted');

  function change(
    next: (current: RecordGovernanceSettings | null) => Answer<RecordGovernanceSettings>,
  ): Answer<RecordGovernanceSettings> {
    return port.transact(() => {
      const current = getRecordGovernanceSettings();
      // Rules that were never saved arrive as an answer with the value null, because the read
      // value is wrapped before `orNull` sees it. So this refuses damaged rules, not absent ones.
      if (!current.ok) return current;
      const changed = next(current.value);
      // Compares objects, not their contents: a rule function that returns `current` itself causes
      // no write.
      if (changed.ok && changed.value !== current.value) settings.set(changed.value);
      return changed;
    });
  }

  const stepOf = (actor: AdvisorIdentity) => ({ actor, atIso: port.now().toISOString() });

  return {
    getRecordGovernanceSettings,

    // Existing rules are returned as the same object, so calling this again writes nothing and
    // ignores the actor.
    getOrSeedRecordGovernanceSettings: (actor: AdvisorIdentity) =>
      change((current) => answer(current ?? seedRecordGovernanceSettings(stepOf(actor)))),

    saveRecordGovernanceSettings: (input: unknown, actor: AdvisorIdentity) =>
      change((current) => applyRecordGovernanceMutation(current, input, stepOf(actor))),

    confirmStoredRecordGovernanceProposal: (expectedRevision: number, actor: AdvisorIdentity) =>
      change((current) => {
        if (!current) return refuse('not_found');
        // Confirming applies to the rules the adviser has seen. If they were changed in between,
        // the revision differs and nothing is confirmed.
        if (current.revision !== expectedRevision) return refuse('revision_conflict');
        return confirmRecordGovernanceProposal(current, stepOf(actor));
      }),

    /** Restores the rules from a backup, if this library has none. */
    restoreRecordGovernanceSettingsFromBackup: (document: unknown, actor: AdvisorIdentity) =>
      change((current) => {
        // The document is read before the library's own rules are considered, so an unusable one
        // gives 'invalid_input' even where 'conflict' would apply, too.
        const rules = directoryAndRetentionFromBackup(document);
        if (!rules) return refuse('invalid_input');
        return current
          ? refuse('conflict')
          : answer(restoredRecordGovernanceSettings(rules, stepOf(actor)));
      }),
  };
}
