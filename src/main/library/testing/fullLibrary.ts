/*
 * Fills a library and an audit ledger with linked records, so that a test can work on a store
 * where many kinds of record are present. The steps build on each other: the compared plans give
 * the ids that the later helpers receive, and records that refer to others are made after them.
 * Nearly all answers pass through `made`, so a refused record stops the filling with its reason
 * instead of leaving a gap.
 */
import { BUILT_IN_HOUSEHOLD_MAP_STENCILS } from '#archive-parser/records/householdMaps/builtInStencils.ts';
import { sampleIntake, sampleRenewal } from '#archive-parser/records/testing/sampleIntake.ts';
import {
  ANN as ANN_LEE,
  sampleBody,
  sampleLifecycle,
  sampleSuccessor,
  sampleTombstone,
} from '#archive-parser/records/testing/samplePlanRecord.ts';
import type { TaxCockpitRequest } from '#engine/compare/taxStrategy/cockpit.ts';
import { proposedActions } from '#engine/compare/taxStrategy/testing/proposedActions.ts';
import { createEmptyPlan } from '#engine/model/plan.ts';
import type { AuditLedger } from '../../auditLedger/auditLedger.ts';
import type { LibraryStore } from '../libraryStore.ts';
import { getAnnualReviewDetectorCatalog } from '../records/monitoring/annualReviewDetectors.ts';
import { ANN, documentsOf, made, storedRun } from './adoptedRun.ts';
import { decidedIntakeSession, finalTextOf } from './approvedIntake.ts';
import { scanClients } from './fleetScan.ts';

/** Puts records of every family into an empty library, all of the client "miller" and its firm. */
export function fillLibrary(library: LibraryStore, ledger: AuditLedger): void {
  // `run` holds the ids of the client, plan and baseline together with the documents of the
  // comparison. `addTaxRecords` needs all of these, the other helpers just the ids.
  const run = storedRun(library, comparedExamples());
  const { clientId, planId } = run;
  const proposal = { ...createEmptyPlan(), id: 'proposal' };
  made(library.savePlan({ json: JSON.stringify(proposal), clientId }));
  // The draft has the id of the plan saved just above, so that one plan has both a saved text and
  // a draft.
  made(library.savePlanDraft('proposal', JSON.stringify({ ...proposal, name: '' })));
  // The baseline is locked while the argument is built, so it exists before the decision that
  // names it is captured.
  made(
    library.captureMeetingDecision(
      {
        baselineId: made(library.lockBaseline('proposal', 'Today', ANN)).id,
        proposalPlanId: 'proposal',
        scenarioId: 'as-it-is',
        scenarioLabel: 'As it is',
        selection: { kind: 'current' },
        selectedPlanJson: JSON.stringify(proposal),
        status: 'proposed',
        rationale: '',
        advisorAnnotation: '',
        nextAction: '',
      },
      ANN,
    ),
  );
  addIntakes(library, clientId);
  addTaxRecords(library, run);
  addPlanRecords(library, clientId, planId);

  // The first built-in stencil serves for the run and for the prompt, so the prompt belongs to the
  // stencil that the run was started with.
  const [stencil] = BUILT_IN_HOUSEHOLD_MAP_STENCILS;
  const start = { clientId, stencilId: stencil?.id };
  const mapRun = made(library.createHouseholdMapStencilRun(start, ANN));
  const promptId = stencil?.prompts[0]?.id;
  const followUp = { nodeKey: 'person:1', title: 'Ask for the deed' };
  made(library.createHouseholdMapActionForStencilPrompt(mapRun.id, promptId, followUp, 1, ANN));
  const annotation = { clientId, nodeKey: 'acct:1', status: 'confirmed', note: 'From the bank' };
  made(library.upsertHouseholdMapAnnotation(annotation, ANN));

  addFirm(library, planId);
  addAnnualReview(library, clientId);

  // These two entries go to the ledger, which is opened apart from the library. A test that needs
  // them must keep the ledger as well.
  ledger.append({ eventType: 'access', connectionId: 'c', connectionLabel: 'Helper' });
  ledger.setUnlockRecord({ unlockedAtIso: '2026-01-01', account: ANN, revoked: false });
}

/**
 * A comparison of example plans. They are always compared for the same year, otherwise a rollover
 * review would be refused as soon as the year changes.
 */
function comparedExamples(): TaxCockpitRequest {
  const request = proposedActions();
  // Both plans are copied with the new origin. `storedPlanProjectionStartYear` also tells examples
  // from other plans by this member.
  return {
    ...request,
    baselinePlan: { ...request.baselinePlan, origin: 'example' },
    proposalPlan: { ...request.proposalPlan, origin: 'example' },
  };
}

/** Adds an approved intake with its migration batch, and an open one that renews the same plan. */
function addIntakes(library: LibraryStore, clientId: string): void {
  // The session comes back with its decisions made and read anew, so `finalTextOf` below works
  // from the decided candidates.
  const session = decidedIntakeSession(library, sampleIntake(clientId));
  // The batch is made from a single session, so its first entry is the one to approve.
  const batch = made(library.createMigrationBatch([session.id]));
  const entryId = batch.entries[0]?.id as string;
  made(library.recordMigrationClientApproval(batch.id, entryId, ANN));
  // The plan is approved after the client's approval is recorded and before the batch is
  // completed. Its id is needed for the renewal below.
  const plan = made(library.approveIntakeSession(session.id, finalTextOf(session)));
  made(library.completeMigrationBatch(batch.id, ANN));
  // No decisions are made on this second intake, which is why it stays open.
  made(library.createIntakeSession(sampleRenewal(clientId, plan.id), ANN));
}

/**
 * Adds a checklist, a finalized memo, a memo that stays a draft, and a rollover review that refers
 * to the checklist and to the finalized memo.
 */
function addTaxRecords(library: LibraryStore, run: ReturnType<typeof storedRun>): void {
  const { clientId, planId, baselineId } = run;
  // The whole run is passed on, documents included. The action `gift` is chosen here because the
  // later proposal drops it, which gives the review a difference from its prior checklist.
  const checklist = made(library.createTaxChecklist({ ...run, actionIds: ['gift'] }, ANN));
  const memo = {
    clientId,
    planId,
    checklistId: checklist.id,
    title: '2026',
    questionsForCpa: [],
    annotation: '',
    advisorContact: { name: '', firmName: '', email: '', phone: '' },
  };
  const { id: memoId } = made(library.createCpaMemo(memo, ANN));
  // The memo has just been created, so its revision is still 1.
  made(library.finalizeCpaMemo(memoId, { expectedRevision: 1 }, ANN));
  // The same input makes a second memo. Nothing finalizes it, so the library holds a memo in each
  // of the two states.
  made(library.createCpaMemo(memo, ANN));

  // A year later, the gift was dropped.
  const request = comparedExamples();
  const { strategies } = request.proposalPlan;
  const retirementActions = strategies.retirementActions.filter(
    ({ actionId }) => actionId !== 'gift',
  );
  // The plan and its strategies are copied, not changed in place, and all actions except `gift`
  // are kept.
  const proposalPlan = {
    ...request.proposalPlan,
    strategies: { ...strategies, retirementActions },
  };
  // The changed proposal must be saved before the baseline below is locked, because the review
  // takes its document digest from that baseline.
  made(library.savePlan({ json: JSON.stringify(proposalPlan) }));
  const review = {
    ...documentsOf({ ...request, proposalPlan }),
    clientId,
    planId,
    baselineId,
    planDocumentSha256: made(library.lockBaseline(planId, 'A year later', ANN)).documentSha256,
    priorChecklistId: checklist.id,
    coveredMemoIds: [memoId],
  };
  made(library.createRolloverReview(review, ANN));
}

/** Adds a plan record, its successor, and a record whose content was purged. */
function addPlanRecords(library: LibraryStore, clientId: string, sourcePlanId: string): void {
  const first = sampleBody({ clientId, sourcePlanId });
  const second = sampleSuccessor('second', first);
  const purged = sampleBody({ clientId, sourcePlanId, recordId: 'purged' });
  // The first record is entered as superseded although its successor follows only on the next
  // line.
  made(library.insertPlanRecord(first, sampleLifecycle(first, 'superseded')));
  made(library.insertPlanRecord(second, sampleLifecycle(second, 'approved')));
  // The body of the purged record is never inserted. It only serves to derive the tombstone and
  // the lifecycle.
  const withdrawn = sampleLifecycle(purged, 'withdrawn');
  made(library.insertPurgedPlanRecord(sampleTombstone(purged), withdrawn));
}

/**
 * Stores the settings and templates of the firm. `planId` is needed for the packet configuration
 * alone, which belongs to one plan.
 */
function addFirm(library: LibraryStore, planId: string): void {
  made(library.setFirmProfile({ name: 'Hale & Co' }));
  const field = { id: 'f', label: 'Born on', role: 'primary', key: 'dob', requirement: 'required' };
  const template = { id: 't', name: 'Full service', serviceModel: '', fields: [field] };
  made(library.setFirmIntakeTemplates([template]));
  const stencil = { name: 'Farmer', persona: 'Farmer', prompts: [{ label: 'Whose land is it?' }] };
  made(library.createHouseholdMapStencil(stencil, ANN));
  made(library.setPacketConfig(planId, { includedBlocks: ['cover'], recommendations: [] }));
  library.setBackupSettings({ retentionCount: 7 });
  // This is the `ANN` of the plan record samples, imported under another name because `ANN` here
  // is the e-mail address from `adoptedRun.ts`.
  made(library.getOrSeedRecordGovernanceSettings(ANN_LEE));
}

function addAnnualReview(library: LibraryStore, clientId: string): void {
  // The template and the review are made with the same actor and the same detectors, so the
  // detector that the check names is known in both calls.
  const making = { actor: ANN, detectors: getAnnualReviewDetectorCatalog() };
  const check = { label: 'Look', instructions: '', requirement: 'required' } as const;
  const detectorId = making.detectors[0]?.id as string;
  const checks = [{ ...check, kind: 'detector' as const, detectorId }];
  const template = { name: 'Yearly', description: '', checks };
  const { id: templateId } = made(library.createFirmAnnualReviewTemplate(template, making));
  // The review needs a scan session as its source. `scanClients` returns a completed one, and it
  // can do so because the client already has plans.
  const { id: sourceSessionId } = scanClients(library, [clientId]);
  const review = { clientId, templateId, sourceSessionId, owner: 'Ann', reviewDate: '2026-02-01' };
  made(library.createAnnualReviewDraft(review, making));
}
