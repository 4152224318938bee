/*
 * Turns facts that the caller has gathered into one verdict on a staged installer. `decideInstall`
 * fetches and reads nothing itself: documents, file hashes, the clock and the stored marks all
 * arrive in one `DecisionInput`. It first settles whether the documents can be used, then compares
 * the release with what is installed, the file with the release, and the build with the recalls,
 * and looks at freshness and signature last. The small comparisons for recalls and deny documents
 * are exported, so that other code can apply the same rules.
 */
import type { AuthenticodeVerdict } from './authenticode.ts';
import { freshnessRepeatsOrStrictlyAdvances, isExpired, isIssuedTooFarInFuture } from './clock.ts';
import {
  type FreshnessWindow,
  installerArtifact,
  manifestIdentityMatches,
  type UpdateDenyDocument,
  type UpdateManifest,
} from './documents.ts';
import type { UpdateTarget } from './feed.ts';
import { type RecalledBuild, recalledBuildKey } from './sealedState.ts';
import type { FileIdentity, StagedFileHashes } from './stagedFile.ts';
import {
  type ReleaseDescriptionStatus,
  sha256Of,
  type VerifiedStatus,
} from './verifiedDocuments.ts';
import { compareSemver } from './versions.ts';

/**
 * The controller leaves a held file in place, so a later decision can still approve it.
 * `decideInstall` returns neither 'missing-approval-receipt' nor 'staged-file-changed'. The
 * controller reports the latter itself, when the file no longer matches an approval's receipt.
 */
export type HoldReason =
  | 'unconfigured'
  | 'transient-fetch-failure'
  | 'security-docs-expired'
  | 'revocation-unavailable'
  | 'deny-doc-invalid'
  | 'deny-generation-rollback'
  | 'sealed-state-unreadable'
  | 'missing-approval-receipt'
  | 'staged-file-changed';

/**
 * On a purge the controller forgets the download and has the gate discard it, so a reason belongs
 * here only if waiting cannot help. `decideInstall` does not return 'staged-path-outside-root'.
 */
export type PurgeReason =
  | 'invalid-signature'
  | 'invalid-schema'
  | 'identity-mismatch'
  | 'version-rollback'
  | 'counter-rollback'
  | 'unhashable'
  | 'hash-mismatch'
  | 'denied'
  | 'authenticode-invalid'
  | 'staged-path-outside-root';

/** Whether a staged installer may run (`approve`), has to wait (`hold`) or is deleted (`purge`). */
export type InstallDecision =
  | { readonly kind: 'approve'; readonly receipt: InstallReceipt }
  | { readonly kind: 'hold'; readonly reason: HoldReason }
  | { readonly kind: 'purge'; readonly reason: PurgeReason };

/**
 * Records what an approval was based on. The controller compares `fileIdentity` with the file once
 * more just before it runs the installer, because the file could have changed since it was hashed.
 */
export interface InstallReceipt {
  readonly version: string;
  readonly releaseCounter: number;
  readonly sha256: string;
  readonly sha512: string;
  readonly historyJwsSha256: string | undefined;
  readonly freshnessIssuedAt: string;
  readonly freshnessExpiresAt: string;
  readonly fileIdentity: FileIdentity;
}

export interface DecisionInput {
  readonly trustedKeysEmpty: boolean;
  readonly sealedUnreadable: boolean;
  /** The release's own manifest, which contains the digests of its installer. */
  readonly manifest: VerifiedStatus<UpdateManifest>;
  /** The manifest that says until when the feed vouches for the release. */
  readonly current: VerifiedStatus<UpdateManifest>;
  /**
   * No check reads this. It is only passed on to the receipt.
   */
  readonly historyJwsSha256: string | undefined;
  readonly target: UpdateTarget;
  /** The time now, in milliseconds. Never earlier than the sealed `lastTrustedTime`. */
  readonly clock: number;
  readonly installedVersion: string;
  readonly installedCounter: number;
  /**
   * Undefined if there is no mark yet. The comparison with it is then left out.
   */
  readonly highWater:
    | { readonly counter: number; readonly version: string; readonly sha512: string }
    | undefined;
  /**
   * Undefined if the file could not be read, which leads to a purge.
   */
  readonly stagedFileHashes: StagedFileHashes | undefined;
  /**
   * With the status 'skip', the description is not compared at all.
   */
  readonly latestYml: ReleaseDescriptionStatus;
  readonly recalledBuilds: readonly RecalledBuild[];
  readonly denyDoc: VerifiedStatus<UpdateDenyDocument>;
  readonly persistedDenyGeneration: number;
  readonly persistedDenyDigest: string | undefined;
  /**
   * If undefined, the feed's window only has to be unexpired.
   */
  readonly sealedFreshnessFloor: FreshnessWindow | undefined;
  /**
   * 'skipped' passes like a valid signature, whereas 'unavailable' holds the installer.
   */
  readonly authenticode: AuthenticodeVerdict | 'skipped';
}

/**
 * Decides about a staged installer. The first check that applies determines the result, so their
 * order matters.
 */
export function decideInstall(input: DecisionInput): InstallDecision {
  const { manifest, current, stagedFileHashes, latestYml, denyDoc, clock } = input;
  // These two checks come before any that can purge. Without keys or stored state, a verdict on
  // the documents would mean little, and a good installer could be deleted.
  if (input.trustedKeysEmpty) return hold('unconfigured');
  if (input.sealedUnreadable) return hold('sealed-state-unreadable');
  if (manifest.status !== 'ok') return withoutManifest(manifest.status);
  if (current.status !== 'ok') return withoutManifest(current.status);
  const release = manifest.value;
  const freshness = current.value;
  // From here on both manifests describe the same release, so `freshness` is needed only for its
  // dates.
  if (!manifestIdentityMatches(release, freshness)) return purge('identity-mismatch');
  const { platform, arch, version, releaseCounter } = release;
  if (platform !== input.target.platform || arch !== input.target.arch) {
    return purge('identity-mismatch');
  }
  // The two manifests may have been issued at different times, so each is checked.
  if (isIssuedTooFarInFuture(release, clock) || isIssuedTooFarInFuture(freshness, clock)) {
    return purge('invalid-schema');
  }
  // Version and counter must both rise, and equality is not enough: with 1.1.0 installed, 1.1.0 is
  // purged.
  if (compareSemver(version, input.installedVersion) <= 0) return purge('version-rollback');
  if (releaseCounter <= input.installedCounter) return purge('counter-rollback');
  if (isBelowHighWater(release, input)) return purge('counter-rollback');

  if (!stagedFileHashes) return purge('unhashable');
  const installer = installerArtifact(release);
  // If there is no installer, `installer?.sha256` is undefined and differs from the file's digest,
  // so this case is purged too. After this check, `installer` is known to be defined.
  if (
    installer?.sha256 !== stagedFileHashes.sha256 ||
    installer.sha512 !== stagedFileHashes.sha512
  ) {
    return purge('hash-mismatch');
  }
  // A description that did not arrive says nothing against the file, so it only delays the
  // installation. One that arrived with another digest leads to a purge below.
  if (latestYml.status === 'transient' || latestYml.status === 'missing') {
    return hold('transient-fetch-failure');
  }
  if (latestYml.status === 'ok' && latestYml.sha256 !== release.updaterMetadata.sha256) {
    return purge('hash-mismatch');
  }

  const candidate = { platform, arch, version, releaseCounter, sha512: installer.sha512 };
  // Comes before the deny document, so that a build recalled once stays denied even when that
  // document cannot be fetched.
  if (isAmong(input.recalledBuilds, candidate)) return purge('denied');
  // Only a deny document that arrived and is invalid holds the installer. If none could be
  // fetched, the remaining checks decide.
  if (denyDoc.status === 'invalid-signature' || denyDoc.status === 'invalid-schema') {
    return hold('deny-doc-invalid');
  }
  if (denyDoc.status === 'ok') {
    const { persistedDenyGeneration, persistedDenyDigest } = input;
    // The generation is checked before the list is used, so an outdated document cannot cause a
    // purge.
    if (!denyIsCurrent(denyDoc.value, persistedDenyGeneration, persistedDenyDigest)) {
      return hold('deny-generation-rollback');
    }
    if (isAmong(denyDoc.value.denied, candidate)) return purge('denied');
  }

  const { sealedFreshnessFloor: floor } = input;
  // The window has to equal the stored one or move forward at both ends. One that begins later but
  // ends earlier is held.
  const isFresh = floor === undefined || freshnessRepeatsOrStrictlyAdvances(freshness, floor);
  // Comes after the checks that purge for wrong digests or a recall, so a closed window does not
  // keep such a file waiting.
  if (!isFresh || isExpired(freshness, clock)) return hold('security-docs-expired');
  if (input.authenticode === 'unavailable') return hold('revocation-unavailable');
  if (input.authenticode === 'invalid') return purge('authenticode-invalid');
  // The digests are taken from the manifest, but were found equal to the file's. The dates come
  // from `current`, the manifest that sets the validity.
  return {
    kind: 'approve',
    receipt: {
      version,
      releaseCounter,
      sha256: installer.sha256,
      sha512: installer.sha512,
      historyJwsSha256: input.historyJwsSha256,
      freshnessIssuedAt: freshness.issuedAt,
      freshnessExpiresAt: freshness.expiresAt,
      fileIdentity: stagedFileHashes.identity,
    },
  };
}

export function hold(reason: HoldReason): InstallDecision {
  return { kind: 'hold', reason };
}

export function purge(reason: PurgeReason): InstallDecision {
  return { kind: 'purge', reason };
}

function withoutManifest(
  status: Exclude<VerifiedStatus<UpdateManifest>['status'], 'ok'>,
): InstallDecision {
  // A document that arrived and is invalid counts against the installer. Any other status means
  // that it could not be obtained, which may change.
  return status === 'invalid-signature' || status === 'invalid-schema'
    ? purge(status)
    : hold('transient-fetch-failure');
}

/**
 * Whether a release has a lower counter than the highest one approved, or the same counter but is a
 * different build. The approved build itself may be installed again.
 */
function isBelowHighWater(
  { releaseCounter, version }: UpdateManifest,
  { highWater, stagedFileHashes }: DecisionInput,
): boolean {
  if (highWater === undefined || releaseCounter > highWater.counter) return false;
  // With a mark at counter 7 and version 1.1.0, counter 6 is below it, and so is counter 7 with
  // version 1.1.1. If the file could not be hashed, its digest is undefined and differs from the
  // mark's, so a release at the mark is then purged as a counter rollback and not as unhashable.
  return (
    releaseCounter < highWater.counter ||
    version !== highWater.version ||
    stagedFileHashes?.sha512 !== highWater.sha512
  );
}

/** Whether a list contains a build. All fields of `RecalledBuild` must be equal. */
export function isAmong(builds: readonly RecalledBuild[], candidate: RecalledBuild): boolean {
  // Compares keys and not whole objects, because the entries of a deny document also have an
  // `action` and a `reasonCode`, which the candidate lacks.
  return builds.some((build) => recalledBuildKey(build) === recalledBuildKey(candidate));
}

/** Whether a deny document is the newest that was seen, or newer. */
export function denyIsCurrent(
  document: UpdateDenyDocument,
  sealedGeneration: number,
  sealedDigest: string | undefined,
): boolean {
  // With generation 3 stored, 4 is accepted and 2 refused. Only another document of generation 3
  // goes on to the digest.
  if (document.generation !== sealedGeneration) return document.generation > sealedGeneration;
  // Without a stored digest there is nothing to compare, so a document of the same generation is
  // accepted.
  return sealedDigest === undefined || denyDigest(document) === sealedDigest;
}

/**
 * Returns the digest of what a deny document says. It does not depend on when the document was
 * published.
 */
export function denyDigest({ generation, denied }: UpdateDenyDocument): string {
  // The order of the builds in `denied` affects the digest, so the same list in another order
  // counts as a different document.
  return sha256Of(JSON.stringify([generation, denied]));
}
