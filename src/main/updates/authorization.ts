import { sameSealedBuild } from './candidate.ts';
import {
  freshnessRepeatsOrStrictlyAdvances,
  freshnessStrictlyAdvances,
  isExpired,
  trustedNow,
} from './clock.ts';
import { manifestIdentityMatches, type UpdateManifest } from './documents.ts';
import {
  dateOf,
  type FetchedDocument,
  fetchSecurityDocument,
  securityDocumentUrl,
  type UpdateTarget,
} from './feed.ts';
import type { UpdateTransport } from './httpsTransport.ts';
import type { TrustedKey } from './jws.ts';
import { type SealedUpdateState, sealedFreshness } from './sealedState.ts';
import { verifiedManifest } from './verifiedDocuments.ts';

/**
 * The manifest of a release that was the feed's newest when it was fetched, and the document that
 * contained the manifest.
 */
export interface CurrentAuthorization {
  readonly manifest: UpdateManifest;
  readonly document: FetchedDocument;
}

interface FeedLookup {
  readonly transport: UpdateTransport;
  readonly keys: readonly TrustedKey[];
  readonly target: UpdateTarget;
}

export interface CurrentAuthorizationStore {
  /**
   * Stores the authorization of an announced release, if the feed still names that release as its
   * newest.
   */
  captureForVersion(lookup: FeedLookup, version: string): Promise<void>;
  /**
   * Returns the authorization of a downloaded release, and renews it if necessary and possible.
   * Undefined if none was stored and the feed names another release by now or cannot be read.
   */
  resolveForDownload(
    lookup: FeedLookup,
    download: {
      readonly downloadedVersion: string;
      readonly sealed: SealedUpdateState | undefined;
      readonly wallClock: number;
    },
  ): Promise<CurrentAuthorization | undefined>;
}

export function createCurrentAuthorizationStore(): CurrentAuthorizationStore {
  let captured: CurrentAuthorization | undefined;

  const capture = async (lookup: FeedLookup, version: string) => {
    const current = await readCurrentAuthorization(lookup);
    if (current?.manifest.version !== version) return undefined;
    captured = current;
    return current;
  };
  return {
    async captureForVersion(lookup, version) {
      await capture(lookup, version);
    },
    async resolveForDownload(lookup, { downloadedVersion, sealed, wallClock }) {
      if (captured?.manifest.version !== downloadedVersion) {
        return capture(lookup, downloadedVersion);
      }
      if (!needsRefresh(captured, sealed, wallClock)) return captured;
      const renewal = await readCurrentAuthorization(lookup);
      const isRenewal =
        renewal !== undefined &&
        manifestIdentityMatches(renewal.manifest, captured.manifest) &&
        freshnessStrictlyAdvances(renewal.manifest, captured.manifest);
      if (isRenewal) captured = renewal;
      return captured;
    },
  };
}

/**
 * Whether an authorization has to be renewed: it has expired, or it is older than the one with
 * which the same build was approved.
 */
export function needsRefresh(
  { manifest, document }: CurrentAuthorization,
  sealed: SealedUpdateState | undefined,
  wallClock: number,
): boolean {
  const sealedTime = sealed && Date.parse(sealed.lastTrustedTime);
  if (isExpired(manifest, trustedNow(wallClock, dateOf(document), sealedTime))) return true;
  const floor = sealedFreshness(sealed);
  return (
    floor !== undefined &&
    sameSealedBuild(manifest, sealed) &&
    !freshnessRepeatsOrStrictlyAdvances(manifest, floor)
  );
}

async function readCurrentAuthorization({
  transport,
  keys,
  target,
}: FeedLookup): Promise<CurrentAuthorization | undefined> {
  const document = await fetchSecurityDocument(transport, securityDocumentUrl('manifest', target));
  const verified = verifiedManifest(document, keys);
  if (verified.status !== 'ok') return undefined;
  const { value: manifest } = verified;
  const isOfTarget = manifest.platform === target.platform && manifest.arch === target.arch;
  return isOfTarget ? { manifest, document } : undefined;
}
