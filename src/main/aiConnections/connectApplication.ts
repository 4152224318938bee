/*
 * Connects an AI application by writing an entry with a fresh credential into its settings file
 * and storing the matching connection in the connector state. Preview and execution go through the
 * same checks in `connectionTo`, so both refuse for the same reasons and work out the change in
 * the same way. The credential itself goes only into the settings, while the state receives a
 * verifier for it.
 */
import { randomUUID } from 'node:crypto';
import type {
  AiClient,
  ConfigConsent,
  ConfigPreview,
  ConfigWritten,
} from '#window-bridge/aiConnectionsApi.ts';
import { detectClients, targetPathFor } from './aiApplications.ts';
import type { AiConnectionsContext } from './aiConnectionsContext.ts';
import { refused } from './configEdit.ts';
import { type ConfigChange, previewClientConfig, writeClientConfig } from './configWrite.ts';
import { mintCredential, verifyCredential } from './connectionCredential.ts';
import { newConnection, persistConnection } from './connections.ts';
import { changeableConnectorState } from './connectorState.ts';
import { credentialOf } from './toolHostEntry.ts';
import { resolveMcpLaunch } from './toolHostLaunch.ts';

type Context = Pick<AiConnectionsContext, 'userDataFolder'>;

/** Shows how connecting an AI application would change its settings. Writes nothing. */
export function previewClientConnect(context: Context, clientId: string): ConfigPreview {
  const connecting = connectionTo(clientId, context);
  if (!connecting.ok) return connecting;
  const preview = previewClientConfig(connecting.change);
  return preview.ok ? { ...preview, alreadyConnected: false } : preview;
}

/**
 * Gives an AI application a connection of its own, and writes it into the application's settings.
 */
export function performClientConnect(
  context: Context,
  clientId: string,
  { attested, expectedFingerprint }: ConfigConsent,
): ConfigWritten {
  const connecting = connectionTo(clientId, context);
  if (!connecting.ok) return connecting;
  // Consent is checked after the application itself, so an application that can only be set up by
  // hand is reported as `manual-only` even without consent.
  if (!attested) return refused('not-attested');
  const { userDataFolder } = context;
  const { client, change } = connecting;
  const connectionId = randomUUID();
  // The digest in the verifier covers the connection id as well as the secret. The id passed here
  // must therefore be the one stored below, or the credential would never verify.
  const { credential, verifier } = mintCredential(connectionId);
  const written = writeClientConfig({ ...change, credential, expectedFingerprint, userDataFolder });
  if (!written.ok) return written;

  const connection = newConnection({
    id: connectionId,
    label: client.displayName,
    credentialVerifier: verifier,
    configWrittenTo: written.targetPath,
    now: new Date(),
  });
  // The connection is stored after the settings are written, because it records the path that was
  // written. If storing fails, the new entry has a credential without a connection, so a later
  // connect may replace it.
  const isKept = persistConnection(userDataFolder, connection).ok;
  return isKept ? { ...written, connectionId } : refused('state-corrupt');
}

type Connecting =
  | { readonly ok: true; readonly client: AiClient; readonly change: ConfigChange }
  | { readonly ok: false; readonly reason: 'manual-only' | 'no-path' | 'state-corrupt' };

function connectionTo(clientId: string, { userDataFolder }: Context): Connecting {
  const client = detectClients().find(({ id }) => id === clientId);
  // An unknown id leaves `client` undefined, which is not `false`. It passes this check and ends
  // as `no-path` below.
  if (client?.autoWritable === false) return refused('manual-only');
  const targetPath = client && targetPathFor(client);
  if (!targetPath) return refused('no-path');
  const state = changeableConnectorState(userDataFolder);
  if (!state) return refused('state-corrupt');
  // An entry stays in the settings when its connection is removed. It may be replaced, because its
  // credential no longer works.
  const mayReplace = (oldEntry: unknown) => !verifyCredential(state, credentialOf(oldEntry)).ok;
  return { ok: true, client, change: { targetPath, launch: resolveMcpLaunch(), mayReplace } };
}
