/*
 * Builds signed update documents and serves them from memory, in place of the HTTPS transport. A
 * test creates a manifest or deny document, changes single fields, and publishes it to a
 * `TestFeed`, which signs it and stores it under the address where the update code looks. The
 * documents, the recalled build and the installer's digests agree with each other by default, so a
 * test has to state only what should differ.
 */
import { constants, createHash, generateKeyPairSync, sign } from 'node:crypto';
import type { UpdateDenyDocument, UpdateManifest } from '../documents.ts';
import { historyManifestUrl, securityDocumentUrl, type UpdateTarget } from '../feed.ts';
import type { TransportAnswer, UpdateTransport } from '../httpsTransport.ts';
import { DENY_TYP, MANIFEST_TYP, type SecurityDocumentType, type TrustedKey } from '../jws.ts';
import { UPDATE_APP_ID, UPDATE_CHANNEL, UPDATE_PRODUCT, UPDATE_REPOSITORY } from '../release.ts';

/**
 * Made anew whenever the module loads, so code under test accepts these signatures only if it is
 * given `TEST_KEY`.
 */
const { privateKey, publicKey } = generateKeyPairSync('rsa', { modulusLength: 3072 });

export const TEST_KEY: TrustedKey = {
  kid: 'test-key',
  spkiPem: publicKey.export({ type: 'spki', format: 'pem' }).toString(),
};

export const TEST_TARGET: UpdateTarget = { platform: 'win32', arch: 'x64' };

const base64Url = (text: string) => Buffer.from(text).toString('base64url');

/** Creates one signature of a signed document. Tests also pass invalid headers. */
export function signatureOf(payload: string, header: object): object {
  const protectedHeader = base64Url(JSON.stringify(header));
  // The signature covers the encoded header and payload joined by a dot, as JWS requires. PS256
  // uses a salt as long as the digest, 32 bytes, while Node would by default take the longest that
  // fits.
  const signature = sign('sha256', Buffer.from(`${protectedHeader}.${payload}`), {
    key: privateKey,
    padding: constants.RSA_PKCS1_PSS_PADDING,
    saltLength: 32,
  });
  return { protected: protectedHeader, signature: signature.toString('base64url') };
}

export function signed(content: object, typ: SecurityDocumentType): string {
  // Encoded once, so that the signed text and the delivered one are identical.
  const payload = base64Url(JSON.stringify(content));
  const header = { alg: 'PS256', kid: TEST_KEY.kid, typ };
  return JSON.stringify({ payload, signatures: [signatureOf(payload, header)] });
}

/**
 * Plain ASCII, so its length of 22 characters is also its size in bytes, which the manifest relies
 * on.
 */
export const INSTALLER = 'The installer of 1.1.0';

/**
 * Hex for SHA-256 and base64 for SHA-512, the same forms that `hashFile` returns.
 */
export function digestsOf(content: string) {
  return {
    sha256: createHash('sha256').update(content).digest('hex'),
    sha512: createHash('sha512').update(content).digest('base64'),
  };
}

/** Returns the manifest of release 7, version 1.1.0, which is valid in January 2027. */
export function testManifest(changes: Partial<UpdateManifest> = {}): UpdateManifest {
  // The changes are spread last and replace whole fields: a new `source` must bring its
  // repository, commit and tag.
  return {
    schemaVersion: 1,
    appId: UPDATE_APP_ID,
    product: UPDATE_PRODUCT,
    channel: UPDATE_CHANNEL,
    ...TEST_TARGET,
    version: '1.1.0',
    releaseCounter: 7,
    issuedAt: '2027-01-01T00:00:00Z',
    expiresAt: '2027-01-31T00:00:00Z',
    source: {
      repository: UPDATE_REPOSITORY,
      commit: '0123456789abcdef0123456789abcdef01234567',
      tag: 'v1.1.0',
    },
    updaterMetadata: { blob: 'latest.yml', sha256: digestsOf('latest').sha256 },
    artifacts: [
      {
        role: 'windows-installer',
        blob: 'setup.exe',
        sizeBytes: INSTALLER.length,
        ...digestsOf(INSTALLER),
      },
    ],
    ...changes,
  };
}

/**
 * Names the same version, counter and installer digest as the default manifest, so recalling it
 * hits exactly that release.
 */
export const RECALLED_BUILD = {
  ...TEST_TARGET,
  version: '1.1.0',
  releaseCounter: 7,
  sha512: digestsOf(INSTALLER).sha512,
};

export function testDenyDocument(changes: Partial<UpdateDenyDocument> = {}): UpdateDenyDocument {
  return {
    schemaVersion: 1,
    appId: UPDATE_APP_ID,
    channel: UPDATE_CHANNEL,
    generation: 3,
    issuedAt: '2027-01-01T00:00:00Z',
    expiresAt: '2027-03-01T00:00:00Z',
    denied: [],
    ...changes,
  };
}

export const denialOf = (build: typeof RECALLED_BUILD) =>
  ({ ...build, action: 'purge', reasonCode: 'lost-data' }) as const;

/** A feed whose documents a test can replace or remove. */
export class TestFeed implements UpdateTransport {
  /**
   * Keyed by full address. Deleting an entry makes the feed answer 404 for it.
   */
  readonly documents = new Map<string, string>();
  readonly asked: string[] = [];
  date = '2027-01-10T12:00:00Z';

  publishCurrent(manifest: UpdateManifest): void {
    // The address comes from `TEST_TARGET` and not from the manifest, so a test can also serve a
    // manifest made for another target there.
    const url = securityDocumentUrl('manifest', TEST_TARGET);
    this.documents.set(url, signed(manifest, MANIFEST_TYP));
  }

  publishHistory(manifest: UpdateManifest): void {
    // `TEST_TARGET` is spread last and overrides the manifest's platform and architecture, while
    // the other fields still come from the manifest.
    const url = historyManifestUrl({ ...manifest, ...TEST_TARGET });
    this.documents.set(url, signed(manifest, MANIFEST_TYP));
  }

  publishDeny(document: UpdateDenyDocument): void {
    this.documents.set(securityDocumentUrl('deny', TEST_TARGET), signed(document, DENY_TYP));
  }

  async request({ url }: { url: string }): Promise<TransportAnswer> {
    // Recorded before the lookup, so requests that end in 404 are listed too.
    this.asked.push(url);
    const body = this.documents.get(url);
    // The feed's clock, which a test can move. Its default, 10 January, lies within the validity
    // of both default documents.
    const headers = { date: new Date(this.date).toUTCString() };
    return { statusCode: body === undefined ? 404 : 200, headers, body: Buffer.from(body ?? '') };
  }
}
