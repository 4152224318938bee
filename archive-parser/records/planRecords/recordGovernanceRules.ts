/*
 * Computes the next state of the adviser directory and its retention rule; saving it is left to
 * the caller. A change is parsed and checked against the current revision, then either takes
 * effect or is parked as the one pending proposal, which a later confirmation applies. Both ways
 * end in `nextSettings`, which raises the revision by one and appends the events to the history.
 * Comparisons of people rely on account ids being in lower case.
 */
import { type Answer, answer, refuse } from '../answers.ts';
import type { AdvisorIdentity } from '../firm/advisorIdentity.ts';
import { jsonDigest } from '../recordDigests.ts';
import { MAX_PLAN_RECORD_HISTORY } from '../recordLimits.ts';
import type { PlanRecordPayload } from './planRecordTypes.ts';
import {
  type GovernanceHistoryEntry,
  parseRecordGovernanceChange,
  RECORD_GOVERNANCE_FORMAT_VERSION,
  type RecordAdvisorIdentity,
  type RecordGovernanceRules,
  type RecordGovernanceSettings,
} from './recordGovernanceTypes.ts';

/**
 * Who acts and when. Both are copied into each history entry of the step, and the time comes from
 * the caller, so the rules read no clock.
 */
export interface GovernanceStep {
  readonly actor: AdvisorIdentity;
  readonly atIso: string;
}

type Directory = readonly RecordAdvisorIdentity[];

/**
 * Returns the settings after a change. If there were at least two active advisers and the change
 * leaves fewer than two, the whole change becomes a proposal, which another adviser has to confirm.
 */
export function applyRecordGovernanceMutation(
  current: RecordGovernanceSettings | null,
  input: unknown,
  step: GovernanceStep,
): Answer<RecordGovernanceSettings> {
  const change = parseRecordGovernanceChange(input);
  if (!change) return refuse('invalid_input');
  // The schema drops unknown members, so `rules` holds just the directory and the retention rule
  // and can be spread into settings without overwriting anything else.
  const { expectedRevision, reason, ...rules } = change;
  // Keeps a change based on outdated settings from overwriting a newer one: if the caller read
  // revision 2 and the current one is 3, it is refused. Without settings the caller must expect 0.
  if (expectedRevision !== (current?.revision ?? 0)) return refuse('revision_conflict');
  if (!current) return answer(firstSettings(rules, reason, step));

  const { pendingProposal: pending } = current;
  if (!mutationReducesActiveBelowTwo(current.advisorIdentities, rules.advisorIdentities)) {
    // Clearing the proposal matters even if only the retention rule changed: if it stayed, a later
    // confirmation would replace these rules with the older proposed ones.
    return nextSettings(current, step, { ...rules, pendingProposal: null }, [
      ...(pending ? [proposalEvent('proposal-cancelled', pending, CANCELLED_REASON)] : []),
      directoryTransition(current.advisorIdentities, rules.advisorIdentities, reason),
    ]);
  }
  // The retention rule waits together with the directory. The current rules stay in force
  // meanwhile, but the revision still rises.
  const proposal = {
    proposedByAccountId: step.actor.accountId.toLowerCase(),
    proposedAtIso: step.atIso,
    ...rules,
    reason,
  };
  return nextSettings(current, step, { pendingProposal: proposal }, [
    ...(pending ? [proposalEvent('proposal-superseded', pending, SUPERSEDED_REASON)] : []),
    proposalEvent('proposal', proposal, reason),
  ]);
}

const CANCELLED_REASON = 'Cancelled pending directory proposal.';
const SUPERSEDED_REASON = 'Superseded pending directory proposal.';

/** Applies the pending proposal. An active adviser other than its author has to confirm it. */
export function confirmRecordGovernanceProposal(
  current: RecordGovernanceSettings,
  step: GovernanceStep,
): Answer<RecordGovernanceSettings> {
  const { advisorIdentities: directory, pendingProposal: pending } = current;
  if (!pending) return refuse('invalid_state');
  const confirmerId = step.actor.accountId.toLowerCase();
  // Looks at the directory in force, not the proposed one, so an adviser whom the proposal
  // deactivates can still confirm it.
  const isActive = activeAccountIds(directory).includes(confirmerId);
  if (confirmerId === pending.proposedByAccountId || !isActive) return refuse('conflict');
  const { advisorIdentities, retention, reason } = pending;
  // The transition carries the proposer's reason but the confirmer's id and time; the earlier
  // `proposal` event names the proposer.
  return nextSettings(current, step, { advisorIdentities, retention, pendingProposal: null }, [
    directoryTransition(directory, advisorIdentities, reason),
  ]);
}

/**
 * Creates the first settings of a library. The adviser who captures its first record becomes the
 * only one in the directory.
 */
export function seedRecordGovernanceSettings(step: GovernanceStep): RecordGovernanceSettings {
  const { accountId, displayName } = step.actor;
  // This id does not pass through the parser, so it is put in lower case here.
  const advisorIdentities = [{ accountId: accountId.toLowerCase(), displayName, active: true }];
  const retention = { supersededContent: 'keep-forever' } as const;
  return firstSettings({ advisorIdentities, retention }, 'Seeded on first plan record.', step);
}

const RESTORED_FROM_BACKUP_REASON = 'Restored from a library backup.';

export function restoredRecordGovernanceSettings(
  rules: RecordGovernanceRules,
  step: GovernanceStep,
): RecordGovernanceSettings {
  // An explicit null does not trigger the default `[]`, so the entry records no earlier directory
  // instead of the digest of an empty one.
  const settings = firstSettings(rules, RESTORED_FROM_BACKUP_REASON, step, null);
  return { ...settings, restoredFromBackup: true };
}

/** Returns the active advisers in the form in which a new plan record stores them. */
export function capturePolicyFromSettings({
  advisorIdentities,
}: Pick<RecordGovernanceSettings, 'advisorIdentities'>): PlanRecordPayload['capturePolicy'] {
  const activeAdvisorAccountIds = activeAccountIds(advisorIdentities);
  return {
    activeAdvisorAccountIds,
    activeNamedAdvisorCount: activeAdvisorAccountIds.length,
    advisorDirectorySha256: advisorDirectoryDigest(advisorIdentities),
  };
}

/** Returns the same digest whatever the order of the advisers. */
export function advisorDirectoryDigest(directory: Directory): string {
  // `toSorted` leaves the caller's array as it is, and `<` compares without regard to locale.
  // Names and active flags go into the digest too, not only ids.
  const identities = directory.toSorted((a, b) => (a.accountId < b.accountId ? -1 : 1));
  return jsonDigest({ identities });
}

function activeAccountIds(directory: Directory): string[] {
  const active = directory.filter((identity) => identity.active);
  return active.map(({ accountId }) => accountId).sort();
}

/**
 * True for 2 to 1 or 3 to 0 active advisers, false for 3 to 2 and for 1 to 0.
 */
function mutationReducesActiveBelowTwo(before: Directory, after: Directory): boolean {
  return activeAccountIds(before).length >= 2 && activeAccountIds(after).length < 2;
}

function firstSettings(
  rules: RecordGovernanceRules,
  reason: string,
  { actor, atIso }: GovernanceStep,
  before: Directory | null = [],
): RecordGovernanceSettings {
  const transition = directoryTransition(before, rules.advisorIdentities, reason);
  return {
    formatVersion: RECORD_GOVERNANCE_FORMAT_VERSION,
    revision: 1,
    ...rules,
    pendingProposal: null,
    history: [{ ...transition, revision: 1, actor, atIso }],
    updatedAtIso: atIso,
    restoredFromBackup: false,
  };
}

/**
 * The conditional type applies `Omit` to each kind of entry separately. A plain `Omit` on the
 * union would keep only the members that all kinds share and lose the digests.
 */
type WithoutStep<Entry> = Entry extends unknown
  ? Omit<Entry, 'revision' | 'actor' | 'atIso'>
  : never;
type GovernanceEvent = WithoutStep<GovernanceHistoryEntry>;

function nextSettings(
  current: RecordGovernanceSettings,
  { actor, atIso }: GovernanceStep,
  change: Partial<RecordGovernanceSettings>,
  events: readonly GovernanceEvent[],
): Answer<RecordGovernanceSettings> {
  const revision = current.revision + 1;
  // Events of one step share a revision, so a superseded proposal and its successor both carry,
  // say, 3.
  const history = [
    ...current.history,
    ...events.map((event) => ({ ...event, revision, actor, atIso })),
  ];
  // Nothing old is dropped to make room. One entry below the limit, a change with one event still
  // fits, but one with two is refused.
  if (history.length > MAX_PLAN_RECORD_HISTORY) return refuse('invalid_input');
  return answer({ ...current, ...change, revision, history, updatedAtIso: atIso });
}

function directoryTransition(before: Directory | null, after: Directory, reason: string) {
  return {
    kind: 'directory-transition',
    reason,
    beforeDirectorySha256: before && advisorDirectoryDigest(before),
    afterDirectorySha256: advisorDirectoryDigest(after),
  } as const;
}

function proposalEvent(
  kind: 'proposal' | 'proposal-cancelled' | 'proposal-superseded',
  {
    proposedByAccountId,
    advisorIdentities,
  }: NonNullable<RecordGovernanceSettings['pendingProposal']>,
  reason: string,
) {
  const proposedDirectorySha256 = advisorDirectoryDigest(advisorIdentities);
  return { kind, reason, proposedByAccountId, proposedDirectorySha256 } as const;
}
