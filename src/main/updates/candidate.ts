import type { AuthenticodeVerdict } from './authenticode.ts';
import { clampHttpDate, isExpired, trustedNow } from './clock.ts';
import {
  decideInstall,
  denyDigest,
  denyIsCurrent,
  type InstallDecision,
  purge,
} from './decision.ts';
import {
  type FreshnessWindow,
  installerArtifact,
  manifestIdentityMatches,
  parseManifestPayload,
  type UpdateManifest,
} from './documents.ts';
import type { FetchedDocument, SecurityDocuments, UpdateTarget } from './feed.ts';
import type { TrustedKey } from './jws.ts';
import {
  blankSealedState,
  laterTime,
  mergeRecalledBuilds,
  type RecalledBuild,
  type SealedUpdateState,
  sealedFreshness,
} from './sealedState.ts';
import type { SealedStateLoad } from './sealedStore.ts';
import type { StagedFileHashes } from './stagedFile.ts';
import {
  parsed,
  sha256Of,
  type VerifiedStatus,
  verifiedDeny,
  verifiedLatestYml,
  verifiedManifest,
} from './verifiedDocuments.ts';

export interface CandidateInput {
  readonly installedVersion: string;
  readonly installedCounter: number;
  readonly target: UpdateTarget;
  readonly trustedKeys: readonly TrustedKey[];
  readonly sealed: SealedStateLoad;
  readonly stagedFileHashes: StagedFileHashes | undefined;
  readonly authenticode: AuthenticodeVerdict | 'skipped';
  /** The machine's own time, in milliseconds. */
  readonly wallClock: number;
  /**
   * The documents from the feed. `manifest` is the release's own (`historyManifestUrl`), not that
   * of the newest release.
   */
  readonly fetched: SecurityDocuments;
  /**
   * The manifest from when the release was the feed's newest. It says until when the feed vouches
   * for the release.
   */
  readonly current?: FetchedDocument | undefined;
  /** Replaces the validity period of the release's own manifest if `current` is missing. */
  readonly sealedFreshnessFloor?: FreshnessWindow | undefined;
  readonly skipLatestYml: boolean;
}

export interface CandidateEvaluation {
  readonly outcome: InstallDecision;
  readonly manifest: UpdateManifest | undefined;
  /** May be sealed as `lastTrustedTime`, unless the sealed time is later. */
  readonly nextLastTrustedTime: string;
  /**
   * Sealed instead of `nextLastTrustedTime` if the release's manifest has expired, so that it stays
   * expired even if the clock is set back.
   */
  readonly expiryWitness: string | undefined;
  /**
   * What to seal of the deny document. Undefined if the document is missing or invalid, or if
   * `denyIsCurrent` returns false for it.
   */
  readonly acceptedDeny: { readonly generation: number; readonly digest: string } | undefined;
  /** The checked build, if it is refused because it was recalled. */
  readonly recalledBuild: RecalledBuild | undefined;
}

/** Decides whether a staged installer may run, and what has to be sealed afterwards. */
export function evaluateCandidate(input: CandidateInput): CandidateEvaluation {
  const { trustedKeys, sealed, wallClock, fetched, current } = input;
  const state = sealed.kind === 'ok' ? sealed.state : undefined;
  const sealedTime = state && Date.parse(state.lastTrustedTime);
  const serverDate = clampHttpDate(fetched.httpDate, wallClock);
  const clock = trustedNow(wallClock, sealedTime, serverDate);

  const history = verifiedManifest(fetched.manifest, trustedKeys);
  const freshness =
    current === undefined
      ? sealedFreshnessFloorManifest(history, input.sealedFreshnessFloor)
      : verifiedManifest(current, trustedKeys);
  const denyDoc = verifiedDeny(fetched.deny, trustedKeys);
  const historyJwsSha256 =
    fetched.manifest.kind === 'ok' ? sha256Of(fetched.manifest.body) : undefined;
  const manifest = history.status === 'ok' ? history.value : undefined;
  const isSealedBuild = sameSealedBuild(manifest, state);
  const isSealedDocument = isSealedBuild && historyJwsSha256 === state?.approvedHistoryJwsSha256;

  const decision = decideInstall({
    trustedKeysEmpty: trustedKeys.length === 0,
    sealedUnreadable: sealed.kind === 'unreadable',
    manifest: history,
    current: freshness,
    historyJwsSha256,
    target: input.target,
    clock,
    installedVersion: input.installedVersion,
    installedCounter: input.installedCounter,
    highWater: state && {
      counter: state.highWaterCounter,
      version: state.approvedVersion,
      sha512: state.approvedSha512,
    },
    stagedFileHashes: input.stagedFileHashes,
    latestYml: verifiedLatestYml(fetched.latestYml, input.skipLatestYml),
    recalledBuilds: state?.recalledBuilds ?? [],
    denyDoc,
    persistedDenyGeneration: state?.denyGeneration ?? 0,
    persistedDenyDigest: state?.denyDigest,
    sealedFreshnessFloor: isSealedDocument ? sealedFreshness(state) : undefined,
    authenticode: input.authenticode,
  });
  const isDenied = decision.kind === 'purge' && decision.reason === 'denied';
  // A release's own manifest never changes, so a different one for the approved build is forged.
  const isForged =
    isSealedBuild && !isSealedDocument && state?.approvedHistoryJwsSha256 !== undefined;

  const deny = denyDoc.status === 'ok' ? denyDoc.value : undefined;
  const isDenyAccepted =
    deny !== undefined && denyIsCurrent(deny, state?.denyGeneration ?? 0, state?.denyDigest);
  const isFreshnessOfRelease =
    manifest !== undefined &&
    freshness.status === 'ok' &&
    manifestIdentityMatches(manifest, freshness.value);
  const witnessed = isFreshnessOfRelease ? freshness.value : manifest;
  return {
    outcome: isForged && !isDenied ? purge('identity-mismatch') : decision,
    manifest,
    nextLastTrustedTime: isoTime(serverDate ?? sealedTime ?? wallClock),
    expiryWitness:
      witnessed && isExpired(witnessed, clock)
        ? isoTime(trustedNow(Date.parse(witnessed.expiresAt), sealedTime, serverDate))
        : undefined,
    acceptedDeny: isDenyAccepted
      ? { generation: deny.generation, digest: denyDigest(deny) }
      : undefined,
    recalledBuild: isDenied && manifest ? buildOf(manifest) : undefined,
  };
}

/**
 * Returns a release's own manifest. A validity period that was sealed when the release was approved
 * replaces the manifest's own.
 */
function sealedFreshnessFloorManifest(
  history: VerifiedStatus<UpdateManifest>,
  freshness: FreshnessWindow | undefined,
): VerifiedStatus<UpdateManifest> {
  if (history.status !== 'ok' || freshness === undefined) return history;
  return parsed(parseManifestPayload({ ...history.value, ...freshness }));
}

export function sameSealedBuild(
  manifest: UpdateManifest | undefined,
  state: SealedUpdateState | undefined,
): boolean {
  return (
    manifest !== undefined &&
    manifest.version === state?.approvedVersion &&
    manifest.releaseCounter === state.approvedCounter &&
    installerArtifact(manifest)?.sha512 === state.approvedSha512
  );
}

function buildOf(manifest: UpdateManifest): RecalledBuild | undefined {
  const { platform, arch, version, releaseCounter } = manifest;
  const installer = installerArtifact(manifest);
  return installer && { platform, arch, version, releaseCounter, sha512: installer.sha512 };
}

function isoTime(time: number): string {
  return new Date(time).toISOString();
}

/**
 * Returns the state to seal after an evaluation. Undefined if nothing has to be written, or if the
 * stored state is unreadable.
 */
export function planSealedPersist(
  sealed: SealedStateLoad,
  result: CandidateEvaluation,
): SealedUpdateState | undefined {
  if (sealed.kind === 'unreadable') return undefined;
  const stored = sealed.kind === 'ok' ? sealed.state : undefined;
  const { outcome, expiryWitness, acceptedDeny, recalledBuild } = result;
  const lastTrustedTime = monotonicTrustedTime(stored, expiryWitness ?? result.nextLastTrustedTime);
  const next: SealedUpdateState = {
    ...(stored ?? blankSealedState(lastTrustedTime)),
    ...(acceptedDeny && {
      denyGeneration: acceptedDeny.generation,
      denyDigest: acceptedDeny.digest,
    }),
    lastTrustedTime,
    recalledBuilds: mergeRecalledBuilds(stored?.recalledBuilds, recalledBuild && [recalledBuild]),
  };
  const hasNews =
    acceptedDeny !== undefined || expiryWitness !== undefined || recalledBuild !== undefined;
  if (outcome.kind === 'hold') return hasNews ? next : undefined;
  if (outcome.kind === 'approve' && expiryWitness === undefined) {
    const { receipt } = outcome;
    return {
      ...next,
      highWaterCounter: Math.max(next.highWaterCounter, receipt.releaseCounter),
      approvedVersion: receipt.version,
      approvedSha512: receipt.sha512,
      approvedSha256: receipt.sha256,
      approvedCounter: receipt.releaseCounter,
      approvedHistoryJwsSha256: receipt.historyJwsSha256,
      approvedFreshnessIssuedAt: receipt.freshnessIssuedAt,
      approvedFreshnessExpiresAt: receipt.freshnessExpiresAt,
      pendingApproved: true,
      stagedSizeBytes: receipt.fileIdentity.sizeBytes,
      stagedMtimeMs: receipt.fileIdentity.mtimeMs,
      stagedFileId: receipt.fileIdentity.fileId,
    };
  }
  return stored || hasNews ? { ...next, pendingApproved: false } : undefined;
}

/** Returns the state to seal if only the expiry of a document has to be remembered. */
export function planExpiryWitnessPersist(
  sealed: SealedStateLoad,
  { expiryWitness }: CandidateEvaluation,
): SealedUpdateState | undefined {
  if (sealed.kind === 'unreadable' || expiryWitness === undefined) return undefined;
  const stored = sealed.kind === 'ok' ? sealed.state : undefined;
  return {
    ...(stored ?? blankSealedState(expiryWitness)),
    lastTrustedTime: monotonicTrustedTime(stored, expiryWitness),
  };
}

function monotonicTrustedTime(stored: SealedUpdateState | undefined, candidate: string): string {
  return stored ? laterTime(stored.lastTrustedTime, candidate) : candidate;
}
