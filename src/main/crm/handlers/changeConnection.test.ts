import { beforeEach, expect, test } from 'vitest';
import {
  sampleBody,
  sampleLifecycle,
  sampleTombstone,
} from '#archive-parser/records/testing/samplePlanRecord.ts';
import type {
  ConnectionData,
  CredentialStored,
  StagedChange,
} from '#window-bridge/integrationsApi.ts';
import { made } from '../../library/testing/adoptedRun.ts';
import { testLibrary } from '../../library/testing/testLibrary.ts';
import { filledRedtail } from '../testing/filledServices.ts';
import { sealedFolder } from '../testing/sealedStores.ts';
import { answeredBy, startedConnections } from '../testing/startedConnections.ts';

let program: ReturnType<typeof startedConnections>;
let place: { readonly connectorId: string; readonly connectionId: string };
let staged: readonly StagedChange[];

const data = async () => (await program.api.listStaged(place)) as ConnectionData;

/** Connects a client with a CRM that contains one family of two people, and imports them. */
beforeEach(async () => {
  await answeredBy(filledRedtail(1));
  const library = testLibrary();
  for (const clientId of ['miller', 'hale']) {
    library.restoreClient({ id: clientId, name: clientId });
    const body = sampleBody({ clientId, recordId: `of-${clientId}` });
    made(library.insertPlanRecord(body, sampleLifecycle(body)));
  }
  const purged = sampleBody({ clientId: 'miller', recordId: 'purged' });
  const withdrawn = sampleLifecycle(purged, 'withdrawn');
  made(library.insertPurgedPlanRecord(sampleTombstone(purged), withdrawn));
  program = startedConnections(sealedFolder(), () => library);
  const credential = { connectorId: 'redtail', clientId: 'miller', token: 'api-key:user-key' };
  const { handle } = (await program.api.setCredential(credential)) as CredentialStored;
  place = { connectorId: 'redtail', connectionId: handle.connectionId };
  await program.api.retry(place);
  staged = (await data()).staged;
});

test('a decision links whom the reviewer has seen, or nobody', async () => {
  const { api } = program;
  const household = staged.find(({ householdProviderId }) => householdProviderId);
  const [contact, other] = staged.filter(({ contactProviderIds }) => contactProviderIds);
  if (!household || !contact || !other) throw new Error('nobody was found');
  const accept = ({ stagedDigest, householdProviderId, contactProviderIds }: StagedChange) => ({
    ...place,
    stagedDigest,
    householdProviderId,
    contactProviderIds,
    decision: 'accepted',
  });
  const [contactId = '', otherId = ''] = [contact.providerId, other.providerId];
  const invalid = { ok: false, reason: 'invalid_input' };
  for (const decision of [
    { ...accept(contact), decision: 'perhaps' },
    { ...accept(contact), stagedDigest: '' },
    { ...accept(contact), connectionId: 'other' },
    { ...accept(contact), connectorId: 'wealthbox' },
    { ...accept(contact), householdProviderId: household.providerId },
    { ...accept(contact), contactProviderIds: [otherId] },
    { ...accept(contact), activityAnchorProviderId: otherId },
    { ...accept(household), activityAnchorProviderId: contactId },
  ]) {
    expect(await api.applyReviewerDecision(decision)).toEqual(invalid);
  }
  const notPending = { ok: false, reason: 'not-pending' };
  const gone = { ...accept(contact), stagedDigest: 'gone' };
  expect(await api.applyReviewerDecision(gone)).toEqual(notPending);

  const anchored = { ...accept(contact), activityAnchorProviderId: contactId };
  expect(await api.applyReviewerDecision(anchored)).toEqual({ ok: true });
  expect(await api.applyReviewerDecision(anchored)).toEqual(notPending);
  expect(await api.applyReviewerDecision(accept(other))).toEqual({ ok: true });
  const rejected = { ...accept(household), decision: 'rejected' };
  expect(await api.applyReviewerDecision(rejected)).toEqual({ ok: true });

  const { contactLinks, activityAnchorProviderId } = await data();
  expect(contactLinks.map(({ providerId }) => providerId)).toEqual([contactId, otherId]);
  expect(activityAnchorProviderId).toBe(contactId);
  const linkId = contactLinks[1]?.linkId ?? '';
  expect(await api.setActivityAnchor({ ...place, linkId })).toEqual({ ok: true });
  expect(await api.setActivityAnchor({ ...place, linkId: 'gone' })).toEqual(invalid);
  expect((await data()).activityAnchorProviderId).toBe(otherId);
});

test('only what belongs to the client is published', async () => {
  const publish = async (publishedPlanRecordId?: string | null, more: object = {}) => {
    const choices = { publishedPlanRecordId, publishedAnnualReviewId: null, ...more };
    return (await program.api.setPublishBindings({ ...place, ...choices })).ok;
  };
  expect(await publish('of-miller')).toBe(true);
  for (const id of ['of-hale', 'purged', 'gone', '../of-miller', undefined]) {
    expect(await publish(id)).toBe(false);
  }
  expect(await publish('of-miller', { publishedAnnualReviewId: 'gone' })).toBe(false);
  expect(await publish('of-miller', { publishedAnnualReviewId: undefined })).toBe(false);
  expect((await data()).publishedPlanRecordId).toBe('of-miller');
  expect(await publish(null)).toBe(true);
  expect((await data()).publishedPlanRecordId).toBeNull();

  const fields = { planStatusFieldId: 'Plan status', reviewDateFieldId: null };
  expect(await program.api.setCustomFields({ ...place, ...fields })).toEqual({ ok: true });
  for (const planStatusFieldId of ['', 'a\nb', 'x'.repeat(200), undefined]) {
    const change = { ...place, ...fields, planStatusFieldId };
    expect(await program.api.setCustomFields(change)).toMatchObject({ ok: false });
  }
  expect(await data()).toMatchObject(fields);
});
