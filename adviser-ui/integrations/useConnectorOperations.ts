import { useEffect, useEffectEvent, useState } from 'react';
import type {
  CatalogConnection,
  CredentialRevoked,
  IntegrationChange,
  IntegrationsApi,
  StagedChange,
} from '#window-bridge/integrationsApi.ts';
import { type NoAnswer, retryNotice } from './connectorTexts.ts';
import { bindingNotice, customFieldsNotice, decisionNotice } from './reviewTexts.ts';

type ConnectionPlace = Pick<CatalogConnection, 'connectorId' | 'connectionId'>;

interface Work {
  readonly connectionId: string;
  /** Nobody waits for the end of a sync to change something else. */
  readonly isSync: boolean;
}

export interface StagedDecision {
  readonly decision: 'accepted' | 'rejected';
  /** Whether tasks and notes will stand at this person. */
  readonly isAnchor?: boolean;
}

export type ConnectorOperations = ReturnType<typeof useConnectorOperations>;

/** What a card's connections are told to do. Each answers with a sentence, which stays until the next. */
export function useConnectorOperations(
  integrations: IntegrationsApi,
  connections: readonly CatalogConnection[],
  reload: () => Promise<void>,
) {
  const [work, setWork] = useState<Work | null>(null);
  const [notices, setNotices] = useState<Readonly<Record<string, string>>>({});
  const [tokens, setTokens] = useState<Readonly<Record<string, string>>>({});
  useProgress(work?.isSync || connections.some(({ state }) => state === 'running'), reload);

  const typeToken = (connectionId: string, token: string) =>
    setTokens((typed) => ({ ...typed, [connectionId]: token }));

  async function run(
    { connectionId }: ConnectionPlace,
    isSync: boolean,
    operation: () => Promise<string>,
  ): Promise<void> {
    setWork({ connectionId, isSync });
    const notice = await operation();
    setWork(null);
    setNotices((latest) => ({ ...latest, [connectionId]: notice }));
  }

  /** Changes what is kept of a connection, and nothing in the CRM. Answers whether it did. */
  const change = async (
    { connectorId, connectionId }: ConnectionPlace,
    send: (place: ConnectionPlace) => Promise<IntegrationChange>,
    noticeOf: (answer: IntegrationChange | NoAnswer) => string,
  ): Promise<boolean> => {
    let isChanged = false;
    await run({ connectorId, connectionId }, false, async () => {
      const answer = await answered(send({ connectorId, connectionId }));
      isChanged = answer.ok;
      await reload();
      return noticeOf(answer);
    });
    return isChanged;
  };

  return {
    work,
    notices,
    tokens,
    typeToken,

    retry: ({ connectorId, connectionId }: ConnectionPlace) =>
      run({ connectorId, connectionId }, true, async () => {
        const result = await answered(integrations.retry({ connectorId, connectionId }));
        await reload();
        return retryNotice(result);
      }),

    reauthorize: ({ connectorId, connectionId }: ConnectionPlace) =>
      run({ connectorId, connectionId }, true, async () => {
        const token = tokens[connectionId] ?? '';
        const stored = await answered(
          integrations.setCredential({ connectorId, connectionId, token, clientId: '' }),
        );
        typeToken(connectionId, '');
        if (!stored.ok) return `Token was not stored (${stored.reason}).`;
        // The next sync can take minutes, and what was wrong with the old token would stay in sight.
        await reload();
        await answered(integrations.retry({ connectorId, connectionId }));
        await reload();
        return 'Token replaced.';
      }),

    revoke: ({ connectorId, connectionId }: ConnectionPlace) =>
      run({ connectorId, connectionId }, false, async () => {
        const revoked = await answered(
          integrations.revokeCredential({ connectorId, connectionId }),
        );
        if (!revoked.ok) return `Revoke did not complete (${revoked.reason}).`;
        await reload();
        return revokeNotice(revoked);
      }),

    /** Decides on all that waits of one CRM record. */
    applyDecision: (
      connection: ConnectionPlace,
      pending: readonly StagedChange[],
      { decision, isAnchor = false }: StagedDecision,
    ) =>
      change(
        connection,
        async (place) => {
          let answer: IntegrationChange = { ok: true };
          for (const {
            stagedDigest,
            householdProviderId,
            contactProviderIds,
            providerId,
          } of pending) {
            answer = await integrations.applyReviewerDecision({
              ...place,
              stagedDigest,
              decision,
              householdProviderId,
              contactProviderIds: contactProviderIds && [...contactProviderIds],
              activityAnchorProviderId: isAnchor ? providerId : undefined,
            });
            if (!answer.ok) break;
          }
          return answer;
        },
        (answer) => decisionNotice(answer, decision),
      ),

    saveBindings: (
      connection: ConnectionPlace,
      bindings: {
        readonly publishedPlanRecordId: string | null;
        readonly publishedAnnualReviewId: string | null;
      },
    ) =>
      change(
        connection,
        (place) => integrations.setPublishBindings({ ...place, ...bindings }),
        (answer) => bindingNotice(answer, 'Export bindings saved.'),
      ),

    saveActivityAnchor: (connection: ConnectionPlace, linkId: string) =>
      change(
        connection,
        (place) => integrations.setActivityAnchor({ ...place, linkId }),
        (answer) => bindingNotice(answer, 'Activity anchor saved.'),
      ),

    saveCustomFields: (
      connection: ConnectionPlace,
      fields: {
        readonly planStatusFieldId: string | null;
        readonly reviewDateFieldId: string | null;
      },
    ) =>
      change(
        connection,
        (place) => integrations.setCustomFields({ ...place, ...fields }),
        customFieldsNotice,
      ),
  };
}

const PROGRESS_MS = 1_000;

/** Shows how far a sync is, also one that somebody has started before coming here. */
function useProgress(isSyncing: boolean, reload: () => Promise<void>): void {
  const look = useEffectEvent(reload);
  useEffect(() => {
    if (!isSyncing) return;
    const timer = setInterval(() => look(), PROGRESS_MS);
    return () => clearInterval(timer);
  }, [isSyncing]);
}

/** A call that fails outright is one more refusal. */
export function answered<Answer>(call: Promise<Answer>): Promise<Answer | NoAnswer> {
  return call.catch(() => ({ ok: false, reason: 'no_answer' }) as const);
}

function revokeNotice(revoked: CredentialRevoked): string {
  if (!revoked.deleted) return 'The local credential is still present.';
  const { vendorInstructions, bookkeeping } = revoked;
  return bookkeeping === 'complete'
    ? vendorInstructions
    : `${vendorInstructions} The local credential is deleted; this connection's saved record will be updated once its store is available.`;
}
