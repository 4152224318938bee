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
  /**
   * Whether the work includes a sync. During a sync, the user can still accept CRM records and
   * choose what is sent.
   */
  readonly isSync: boolean;
}

export interface StagedDecision {
  readonly decision: 'accepted' | 'rejected';
  /** Whether the person becomes the activity anchor, who gets the household's tasks and notes. */
  readonly isAnchor?: boolean;
}

export type ConnectorOperations = ReturnType<typeof useConnectorOperations>;

/**
 * The operations on the connections of a card. Each ends with a notice, which stays until the
 * connection's next one.
 */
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

  /**
   * Changes what is stored of a connection, and nothing in the CRM. Returns whether it succeeded.
   */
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
        // Shows the new state before the retry, which can take minutes. Otherwise the error of the
        // old token would stay visible meanwhile.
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

    /**
     * Accepts or rejects the pending changes of one CRM record, one after another. Stops at the
     * first refusal.
     */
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

/**
 * Keeps the state of a running sync up to date, even if the sync was started before this page was
 * opened.
 */
function useProgress(isSyncing: boolean, reload: () => Promise<void>): void {
  const look = useEffectEvent(reload);
  useEffect(() => {
    if (!isSyncing) return;
    const timer = setInterval(() => look(), PROGRESS_MS);
    return () => clearInterval(timer);
  }, [isSyncing]);
}

/** Turns the failure of a call into a refusal, so that callers handle both alike. */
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
