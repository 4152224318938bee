/*
 * Turns fetched update documents into a status that tells the caller whether they can be used. The
 * manifest and the deny document go through the fetch result, the signature check and the parser
 * in that order, and the first step that fails decides the status. What is parsed is the payload
 * that `verifyJws` returns, not the fetched body. The release description is not parsed, only
 * hashed.
 */
import { createHash } from 'node:crypto';
import {
  parseDenyPayload,
  parseManifestPayload,
  type UpdateDenyDocument,
  type UpdateManifest,
} from './documents.ts';
import type { FetchedDocument } from './feed.ts';
import { DENY_TYP, MANIFEST_TYP, type TrustedKey, verifyJws } from './jws.ts';

/** The result of fetching a document and checking its signature and content. */
export type VerifiedStatus<T> =
  | { readonly status: 'ok'; readonly value: T }
  | { readonly status: 'invalid-signature' | 'invalid-schema' | 'transient' | 'missing' };

export type ReleaseDescriptionStatus =
  | { readonly status: 'ok'; readonly sha256: string }
  | { readonly status: 'skip' | 'transient' | 'missing' };

export function verifiedManifest(
  fetched: FetchedDocument | undefined,
  trustedKeys: readonly TrustedKey[],
): VerifiedStatus<UpdateManifest> {
  // An undefined document takes this way too, since its `kind` is then undefined.
  if (fetched?.kind !== 'ok') return notThere(fetched);
  const document = verifyJws(fetched.body, { trustedKeys, expectedTyp: MANIFEST_TYP });
  if (!document.ok) return { status: 'invalid-signature' };
  return parsed(parseManifestPayload(document.payloadBytes));
}

export function verifiedDeny(
  fetched: FetchedDocument | undefined,
  trustedKeys: readonly TrustedKey[],
): VerifiedStatus<UpdateDenyDocument> {
  if (fetched?.kind !== 'ok') return notThere(fetched);
  const document = verifyJws(fetched.body, { trustedKeys, expectedTyp: DENY_TYP });
  if (document.ok) return parsed(parseDenyPayload(document.payloadBytes));
  // Unlike for the manifest, a failed check counts as an invalid signature only if there were no
  // keys to check with. Every other reason is reported as an invalid schema.
  return { status: document.reason === 'empty-key-set' ? 'invalid-signature' : 'invalid-schema' };
}

export function verifiedLatestYml(
  fetched: FetchedDocument | undefined,
  skipLatestYml: boolean,
): ReleaseDescriptionStatus {
  // Skipping comes first, even if the description was fetched.
  if (skipLatestYml) return { status: 'skip' };
  return fetched?.kind === 'ok'
    ? { status: 'ok', sha256: sha256Of(fetched.body) }
    : notThere(fetched);
}

export function sha256Of(bytes: Uint8Array | string): string {
  return createHash('sha256').update(bytes).digest('hex');
}

/**
 * Nothing fetched means missing. A fetch with any result other than `ok` counts as transient.
 */
function notThere(fetched: FetchedDocument | undefined): { status: 'transient' | 'missing' } {
  return { status: fetched === undefined ? 'missing' : 'transient' };
}

/**
 * The parsers report unusable content by returning undefined, so that value alone becomes
 * `invalid-schema`.
 */
export function parsed<T>(value: T | undefined): VerifiedStatus<T> {
  return value === undefined ? { status: 'invalid-schema' } : { status: 'ok', value };
}
