import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import type { ConnectorState, CredentialVerifier, McpConnection } from './connectorState.ts';

const SECRET_BYTES = 32;
const SALT_BYTES = 16;

/**
 * Makes a new secret for a connection. Only the returned `credential` contains it; `verifier` is
 * for the `ConnectorState`.
 */
export function mintCredential(connectionId: string): {
  readonly credential: string;
  readonly verifier: CredentialVerifier;
} {
  const secret = randomBytes(SECRET_BYTES).toString('base64url');
  const salt = randomBytes(SALT_BYTES);
  const digest = digestFor(salt, connectionId, secret).toString('base64url');
  return {
    credential: formatCredential(connectionId, secret),
    verifier: { alg: 'sha256', salt: salt.toString('base64url'), digest },
  };
}

/**
 * Checks a credential. For an unknown connection it also computes and compares a digest, so that a
 * quick refusal does not reveal that the connection is unknown.
 */
export function verifyCredential(
  doc: ConnectorState,
  raw: unknown,
): { readonly ok: true; readonly connection: McpConnection } | { readonly ok: false } {
  const presented = parseCredential(raw) ?? { connectionId: '', secret: '' };
  const connection = doc.connections.find(
    ({ id, credentialVerifier }) => id === presented.connectionId && credentialVerifier,
  );
  const { salt, digest } = connection?.credentialVerifier ?? mintCredential('unknown').verifier;
  const given = digestFor(Buffer.from(salt, 'base64url'), presented.connectionId, presented.secret);
  const expected = Buffer.from(digest, 'base64url');
  const isRight = given.length === expected.length && timingSafeEqual(given, expected);
  return isRight && connection ? { ok: true, connection } : { ok: false };
}

export function parseCredential(
  raw: unknown,
): { readonly connectionId: string; readonly secret: string } | null {
  const [, connectionId, secret] =
    /^([^.]+)\.([\s\S]+)$/.exec(typeof raw === 'string' ? raw : '') ?? [];
  return connectionId && secret ? { connectionId, secret } : null;
}

export function formatCredential(connectionId: string, secret: string): string {
  return `${connectionId}.${secret}`;
}

export function digestFor(salt: Uint8Array, connectionId: string, secret: string): Buffer {
  return createHash('sha256').update(salt).update(`${connectionId}\0${secret}`).digest();
}
