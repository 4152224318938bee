/*
 * Keeps the stored governance settings next to editable copies of the directory and the retention
 * rule. `take` fills the copies from the library, after the first read and after a successful save
 * or confirmation; edits stay local until `save`. Writes carry the revision that they rest on, so
 * that the library can refuse them if the rules have changed since. Content is removed in two
 * steps: a preview finds the eligible records, and the removal sends exactly that list.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { isAccountUuid, isAdvisorName } from '#archive-parser/records/firm/advisorIdentity.ts';
import type {
  PlanRecordRetentionPreview,
  RecordAdvisorIdentity,
  RecordGovernanceSettings,
  RecordRetentionSetting,
} from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import { cleanRequiredText } from '#archive-parser/records/recordKinds.ts';
import { MAX_PLAN_RECORD_NOTE_CHARS } from '#archive-parser/records/recordLimits.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { useRecordChanges } from '../library/useRecordChanges.ts';
import { planRecordErrorText } from './planRecordErrorCopy.ts';

const NOBODY = { accountId: '', displayName: '' };

/**
 * The firm's rules for records as edited on the screen, with the functions that store and apply
 * them.
 */
export function useRecordGovernance() {
  const [settings, setSettings] = useState<RecordGovernanceSettings | null>(null);
  // A draft: adding or switching an adviser changes this list only, and `settings` stays as
  // stored.
  const [directory, setDirectory] = useState<readonly RecordAdvisorIdentity[]>([]);
  const [mode, setMode] = useState<RecordRetentionSetting['supersededContent']>('keep-forever');
  const [years, setYears] = useState(7);
  const [reason, setReason] = useState('');
  const [entered, setEntered] = useState(NOBODY);
  const [preview, setPreview] = useState<PlanRecordRetentionPreview | null>(null);
  const [confirmation, setConfirmation] = useState('');
  const [notice, setNotice] = useState<string | null>(null);

  // Replaces the drafts too, so unsaved edits of the directory and the retention rule are lost
  // whenever this runs.
  function take(next: RecordGovernanceSettings | null): void {
    setSettings(next);
    setDirectory(next?.advisorIdentities ?? []);
    setMode(next?.retention.supersededContent ?? 'keep-forever');
    // The other mode has no number of years, so the one on the screen stays, at first 7.
    if (next?.retention.supersededContent === 'review-after-years') setYears(next.retention.years);
  }

  async function read(): Promise<void> {
    const stored = await clientLibrary().getRecordGovernanceSettings();
    if (stored.ok) take(stored.value);
    else setNotice(planRecordErrorText(stored.reason));
  }
  // Lets the effect call `read` without naming it as a dependency. As a dependency, the function
  // would be new at each render and the settings would be read again and again.
  const readFirst = useEffectEvent(read);
  useEffect(() => {
    readFirst();
  }, []);

  const { isBusy, change } = useRecordChanges({
    tell: setNotice,
    textOf: planRecordErrorText,
    // If somebody else has changed the rules meanwhile, shows what is stored now, so that the user
    // can decide again. The typed reason stays.
    reload: read,
  });

  function addIdentity() {
    // Lower case lets a UUID typed in capitals match the same account in the directory, as the
    // comparison below is exact.
    const accountId = entered.accountId.trim().toLowerCase();
    const displayName = entered.displayName.trim();
    if (!isAccountUuid(accountId) || !isAdvisorName(displayName)) {
      return setNotice('Add an account UUID and a display name (no control characters).');
    }
    // Inactive advisers count as well, so a switched-off account is switched on again instead of
    // being added a second time.
    if (directory.some((identity) => identity.accountId === accountId)) {
      return setNotice('That account is already in the directory.');
    }
    setDirectory([...directory, { accountId, displayName, active: true }]);
    setEntered(NOBODY);
  }

  function toggleIdentity(accountId: string): void {
    setDirectory(
      directory.map((identity) =>
        identity.accountId === accountId ? { ...identity, active: !identity.active } : identity,
      ),
    );
  }

  async function save(): Promise<void> {
    // The cleaned text is what gets stored. Null means that the reason was not acceptable, and
    // nothing is sent.
    const cleaned = cleanRequiredText(reason, MAX_PLAN_RECORD_NOTE_CHARS);
    if (cleaned === null) {
      return setNotice('A reason is required for directory or retention changes.');
    }
    // The expected revision is that of the settings last taken, or 0 if none were. The years go
    // along only with the mode that uses them.
    await change(
      () =>
        clientLibrary().setRecordGovernanceSettings({
          expectedRevision: settings?.revision ?? 0,
          advisorIdentities: directory,
          retention:
            mode === 'keep-forever'
              ? { supersededContent: mode }
              : { supersededContent: mode, years },
          reason: cleaned,
        }),
      (next) => {
        // This runs only on success, so after a refusal the typed reason is still there for
        // another try.
        take(next);
        setReason('');
        setNotice(next.pendingProposal ? WAITS : 'Record governance settings saved.');
      },
    );
  }

  // Sends the revision on the screen, so the confirmation refers to the state that the user has
  // seen.
  async function confirmProposal(): Promise<void> {
    if (!settings) return;
    await change(
      () => clientLibrary().confirmRecordGovernanceProposal(settings.revision),
      (next) => {
        take(next);
        setNotice('The pending directory change is confirmed.');
      },
    );
  }

  async function previewRetention(): Promise<void> {
    const isFound = await change(
      () => clientLibrary().previewPlanRecordRetention(),
      (found) => {
        // A new preview empties the confirmation, so that words typed for an earlier list do not
        // count for this one.
        setPreview(found);
        setConfirmation('');
        const { length } = found.eligible;
        setNotice(
          length === 0
            ? 'No records are eligible for content removal under the current policy.'
            : `${length} record(s) are eligible for content removal.`,
        );
      },
    );
    // If the preview fails, the earlier one goes as well; otherwise its outdated list could still
    // be applied.
    if (!isFound) setPreview(null);
  }

  async function removeContent(): Promise<void> {
    if (!preview) return;
    // Both the revision and the ids come from the preview, not from the present settings, so the
    // request covers the records that were listed and no others.
    await change(
      () =>
        clientLibrary().applyPlanRecordRetention({
          expectedSettingsRevision: preview.settingsRevision,
          recordIds: preview.eligible.map(({ id }) => id),
        }),
      ({ purgedIds }) => {
        setPreview(null);
        setConfirmation('');
        setNotice(
          `Removed stored content from ${purgedIds.length} record(s). Older backups and exports still contain the earlier content.`,
        );
      },
    );
  }

  return {
    settings,
    directory,
    toggleIdentity,
    entered,
    setEntered,
    addIdentity,
    mode,
    setMode,
    years,
    setYears,
    reason,
    setReason,
    save,
    confirmProposal,
    preview,
    previewRetention,
    confirmation,
    setConfirmation,
    removeContent,
    isBusy,
    notice,
    setNotice,
  };
}

/**
 * Declared below the hook, which is possible because it is read only when a save has succeeded,
 * long after the module has loaded.
 */
const WAITS =
  'This change would reduce the active directory below two named advisors. A second active advisor must confirm it before it takes effect.';
