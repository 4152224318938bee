import { expect, test } from 'vitest';
import type { ConnectionData, CredentialStored } from '#window-bridge/integrationsApi.ts';
import type { AuditLedger } from '../auditLedger/auditLedger.ts';
import { ANN, made } from '../library/testing/adoptedRun.ts';
import { fillLibrary } from '../library/testing/fullLibrary.ts';
import { testLibrary } from '../library/testing/testLibrary.ts';
import { buildPlanRecordsPackage } from '../planRecords/planRecordsPackage.ts';
import { filledRedtail, filledWealthbox } from './testing/filledServices.ts';
import { sealedFolder } from './testing/sealedStores.ts';
import {
  answeredBy,
  filesOfConnections,
  startedConnections,
} from './testing/startedConnections.ts';

/** The first person of the first family. */
const CONTACT = '7000000';
const HOUSEHOLD = '9000000';

const CRMS = {
  redtail() {
    const service = filledRedtail(3);
    return {
      service,
      token: 'api-key:user-key',
      fields: { planStatusFieldId: 'Plan status', reviewDateFieldId: 'Review date' },
      written: () => ({
        fields: service.udfs
          .filter(({ contact_id }) => String(contact_id) === CONTACT)
          .map(({ field_value }) => field_value),
        tasks: service.activities.map(({ completed }) => completed),
        notes: service.notes.map(({ body }) => body),
      }),
    };
  },
  wealthbox() {
    const service = filledWealthbox(3);
    return {
      service,
      token: 'wealthbox-token',
      fields: { planStatusFieldId: '21', reviewDateFieldId: '22' },
      written: () => ({
        fields: service.contacts
          .find(({ id }) => String(id) === CONTACT)
          ?.custom_fields?.map(({ value }) => value),
        tasks: service.tasks.map(({ complete }) => complete),
        notes: service.notes.map(({ content }) => content),
      }),
    };
  },
};

/** Opens a library with a client who has a plan record, a review and open findings. */
function openLibrary() {
  const library = testLibrary();
  const ledger = { append() {}, setUnlockRecord() {} };
  fillLibrary(library, ledger as Partial<AuditLedger> as AuditLedger);
  library.restoreClient({ id: 'hale', name: 'Hale' });
  const [{ id: reviewId = '' } = {}] = made(library.listAnnualReviews({ clientId: 'miller' }));
  return { library, reviewId, recordId: 'second' };
}

test.each(Object.entries(CRMS))(
  '%s knows of a client what the planner knows',
  async (crm, fill) => {
    const { service, token, fields, written } = fill();
    await answeredBy(service);
    const { library, reviewId, recordId } = openLibrary();
    const program = startedConnections(sealedFolder(), () => library);
    const { api } = program;
    const credential = { connectorId: crm, clientId: 'miller', token };
    const stored = (await api.setCredential(credential)) as CredentialStored;
    const place = { connectorId: crm, connectionId: stored.handle.connectionId };
    // No contact in the CRM is linked to the client yet, so the export is only partial.
    expect(await api.retry(place)).toMatchObject({
      reason: 'run_failed',
      health: { state: 'partial' },
    });

    const { staged } = (await api.listStaged(place)) as ConnectionData;
    const found = staged.filter(({ providerId }) => [CONTACT, HOUSEHOLD].includes(providerId));
    expect(found.map(({ name }) => name)).toContain('Callahan household');
    for (const { stagedDigest, householdProviderId, contactProviderIds } of found) {
      const identity = { householdProviderId, contactProviderIds };
      const accepted = { ...place, ...identity, stagedDigest, decision: 'accepted' };
      expect(await api.applyReviewerDecision(accepted)).toEqual({ ok: true });
      expect(await api.applyReviewerDecision(accepted)).toMatchObject({ reason: 'not-pending' });
    }
    await api.setPublishBindings({
      ...place,
      publishedPlanRecordId: recordId,
      publishedAnnualReviewId: reviewId,
    });
    await api.setCustomFields({ ...place, ...fields });
    const exporter = { appVersion: '7', engineVersion: '1', plannerUiVersion: '1' };
    const content = made(buildPlanRecordsPackage(library, [recordId], { exporter }));
    const saved = { content, text: '{}', fileName: 'records.json' };
    await program.service.noteSavedPackage(saved);

    expect(await api.retry(place)).toMatchObject({ ok: true, health: { state: 'healthy' } });
    const { items } = made(library.listReviewQueue());
    const open = items.map(() => false);
    expect(open).not.toEqual([]);
    const note = expect.stringMatching(/^plan-records-package records\.json .*\[corvanta:/);
    expect(written()).toEqual({
      fields: ['approved', '2026-02-01'],
      tasks: open,
      notes: [note],
    });

    const [item] = items;
    if (!item) throw new Error('nothing was found');
    const resolved = { expectedRevision: item.revision, resolution: 'plan-updated' };
    const { revision } = made(library.resolveReviewQueue(item.id, resolved, ANN));
    await program.service.noteSavedPackage(saved);
    expect(await api.retry(place)).toMatchObject({ ok: true });
    expect(written()).toMatchObject({ tasks: [true, ...open.slice(1)], notes: [note] });
    made(library.reopenReviewQueue(item.id, { expectedRevision: revision }, ANN));
    expect(await api.retry(place)).toMatchObject({ ok: true });
    expect(written().tasks).toEqual(open);

    const { content: diagnostics } = await api.getDiagnosticsExport();
    expect(JSON.parse(diagnostics)).toMatchObject({
      connections: [{ connectorId: crm, current: { state: 'healthy' }, runs: { length: 8 } }],
    });
    expect(diagnostics).not.toMatch(new RegExp(`${place.connectionId}|attemptId`));
    const readable = Object.values(filesOfConnections(program.userDataDir, String));
    const secrets = new RegExp(`miller|Callahan|Maureen|records.json|${token}`);
    expect([diagnostics, ...readable].filter((text) => secrets.test(text))).toEqual([]);
    expect(program.log).not.toHaveBeenCalled();
  },
);
