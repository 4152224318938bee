import type { UpdateTransport } from './httpsTransport.ts';
import { MAX_JWS_BYTES } from './jws.ts';
import {
  UPDATE_CHANNEL,
  UPDATE_FEED,
  UPDATE_PLATFORMS,
  type UpdateArch,
  type UpdatePlatform,
} from './release.ts';

export const FEED_TIMEOUT_MS = 15_000;
export const FEED_MAX_REDIRECTS = 3;
const RELEASE_DESCRIPTION_MAX_BYTES = 256 * 1024;

/** The machine that an update is for. */
export interface UpdateTarget {
  readonly platform: UpdatePlatform;
  readonly arch: UpdateArch;
}

export interface ReleaseName {
  readonly releaseCounter: number;
  readonly version: string;
}

export type FetchedDocument =
  | {
      readonly kind: 'ok';
      readonly body: Uint8Array;
      /** The server's time, in milliseconds. Absent if the server did not send it. */
      readonly date?: number;
    }
  | {
      readonly kind: 'transient';
      readonly reason: 'redirect' | 'timeout' | 'oversized' | 'network' | 'http';
    };

export interface SecurityDocuments {
  readonly manifest: FetchedDocument;
  readonly deny: FetchedDocument;
  /** The updater's own description of the newest release. Absent if `skipLatestYml` was set. */
  readonly latestYml?: FetchedDocument;
  readonly httpDate?: number;
}

export function updateFeedBase(platform: UpdatePlatform): string {
  return new URL(`${platform}/`, UPDATE_FEED).href;
}

/** The address of a release's own manifest, which never changes once it is published. */
export function historyManifestUrl({
  releaseCounter,
  version,
  platform,
  arch,
}: ReleaseName & UpdateTarget): string {
  return securityUrl(
    platform,
    `releases/${releaseCounter}-${version}/${platform}-${arch}/manifest.json`,
  );
}

/**
 * The address of the deny document or of the newest release's manifest. The feed publishes that
 * manifest again and again while the release stays the newest.
 */
export function securityDocumentUrl(
  kind: 'manifest' | 'deny',
  { platform, arch }: UpdateTarget,
): string {
  return securityUrl(platform, `${platform}-${arch}/${kind}.json`);
}

function securityUrl(platform: UpdatePlatform, path: string): string {
  return new URL(`security/v1/${UPDATE_CHANNEL}/${path}`, updateFeedBase(platform)).href;
}

export function updaterMetadataUrl(platform: UpdatePlatform): string {
  return new URL(UPDATE_PLATFORMS[platform].releaseDescription, updateFeedBase(platform)).href;
}

/**
 * Fetches the security documents one after the other. The manifest is that of the newest release,
 * or of the release in `history`.
 */
export async function fetchUpdateSecurityDocuments(
  transport: UpdateTransport,
  target: UpdateTarget,
  {
    history,
    skipLatestYml = false,
  }: { readonly history?: ReleaseName; readonly skipLatestYml?: boolean } = {},
): Promise<SecurityDocuments> {
  const manifest = await fetchSecurityDocument(
    transport,
    history === undefined
      ? securityDocumentUrl('manifest', target)
      : historyManifestUrl({ ...history, ...target }),
  );
  const deny = await fetchSecurityDocument(transport, securityDocumentUrl('deny', target));
  const httpDate = dateOf(manifest) ?? dateOf(deny);
  const documents = { manifest, deny, ...(httpDate !== undefined && { httpDate }) };
  if (skipLatestYml) return documents;
  const latestYml = await fetchSecurityDocument(transport, updaterMetadataUrl(target.platform), {
    maxBytes: RELEASE_DESCRIPTION_MAX_BYTES,
  });
  return { ...documents, latestYml };
}

export function dateOf(document: FetchedDocument | undefined): number | undefined {
  return document?.kind === 'ok' ? document.date : undefined;
}

/**
 * Reports every failure of the network or the server as "transient", because it may be temporary.
 */
export async function fetchSecurityDocument(
  transport: UpdateTransport,
  url: string,
  { timeoutMs = FEED_TIMEOUT_MS, maxBytes = MAX_JWS_BYTES, maxRedirects = FEED_MAX_REDIRECTS } = {},
): Promise<FetchedDocument> {
  const answer = await transport
    .request({ url, timeoutMs, maxBytes })
    .catch((error: unknown) => transient(reasonOf(error)));
  if ('kind' in answer) return answer;
  const { statusCode, headers, body } = answer;
  if (body.length > maxBytes) return transient('oversized');
  if (statusCode >= 200 && statusCode < 300) {
    const date = Date.parse(headers.date ?? '');
    return { kind: 'ok', body, ...(Number.isFinite(date) && { date }) };
  }
  if (statusCode < 300 || statusCode >= 400) return transient('http');

  // Follows redirects only within the feed's own origin.
  const { origin } = new URL(url);
  const next = headers.location === undefined ? null : URL.parse(headers.location, url);
  if (next?.origin !== origin || maxRedirects === 0) return transient('redirect');
  const redirectsLeft = maxRedirects - 1;
  return fetchSecurityDocument(transport, next.href, {
    timeoutMs,
    maxBytes,
    maxRedirects: redirectsLeft,
  });
}

function transient(reason: Extract<FetchedDocument, { kind: 'transient' }>['reason']) {
  return { kind: 'transient', reason } as const;
}

function reasonOf(error: unknown): 'timeout' | 'oversized' | 'network' {
  const { code, message } = error as NodeJS.ErrnoException;
  if (code === 'ETIMEDOUT' || code === 'TIMEOUT') return 'timeout';
  return message === 'oversized' ? 'oversized' : 'network';
}
