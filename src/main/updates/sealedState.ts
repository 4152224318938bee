import { z } from 'zod';
import { type FreshnessWindow, sha256Digest, updateArch, updatePlatform } from './documents.ts';
import { UPDATE_CHANNEL } from './release.ts';
import type { FileIdentity } from './stagedFile.ts';

/**
 * How many recalled builds are remembered. The number is a choice: a feed should never recall so
 * many.
 */
export const MAX_RECALLED_BUILDS = 200;

const date = z.string().refine((text) => !Number.isNaN(Date.parse(text)));
const counter = z.int().nonnegative();

/** Drops a value of the wrong type, instead of refusing the whole state because of it. */
const lenient = <T>(schema: z.ZodType<T>) =>
  z
    .unknown()
    .transform((value) => schema.safeParse(value).data)
    .optional();

const recalledBuildSchema = z.object({
  platform: updatePlatform,
  arch: updateArch,
  version: z.string().min(1),
  releaseCounter: z.int().positive(),
  sha512: z.string().min(1),
});

/** A build that was recalled. It is not approved again as long as the sealed state names it. */
export type RecalledBuild = z.output<typeof recalledBuildSchema>;

const stateSchema = z.object({
  channel: z.literal(UPDATE_CHANNEL),
  /** The highest release counter that was ever approved. */
  highWaterCounter: counter,
  approvedVersion: z.string(),
  /** The digest of the installer that was approved last. */
  approvedSha512: z.string(),
  /** The generation of the newest deny document that was accepted. */
  denyGeneration: counter,
  lastTrustedTime: date,
  approvedSha256: lenient(z.string()),
  approvedCounter: lenient(z.int()),
  /** The digest of the release's own manifest in its signed form. */
  approvedHistoryJwsSha256: sha256Digest.optional(),
  approvedFreshnessIssuedAt: date.optional(),
  approvedFreshnessExpiresAt: date.optional(),
  denyDigest: lenient(z.string()),
  /** Whether the last approval still holds. Stays true after the installer has run. */
  pendingApproved: lenient(z.boolean()),
  stagedSizeBytes: lenient(z.int()),
  stagedMtimeMs: lenient(z.number()),
  stagedFileId: lenient(z.string()),
  /** The oldest first. */
  recalledBuilds: z.unknown().transform(parseRecalledBuilds).optional(),
});

/**
 * What the update gate has to remember between starts, such as recalled builds. Its counters and
 * its time never go back.
 */
export type SealedUpdateState = z.output<typeof stateSchema>;

export function parseSealedUpdateState(value: unknown): SealedUpdateState | undefined {
  return stateSchema.safeParse(value).data;
}

export function blankSealedState(trustedTime: string): SealedUpdateState {
  return {
    channel: UPDATE_CHANNEL,
    highWaterCounter: 0,
    approvedVersion: '',
    approvedSha512: '',
    denyGeneration: 0,
    lastTrustedTime: trustedTime,
  };
}

function parseRecalledBuilds(value: unknown): readonly RecalledBuild[] | undefined {
  if (!Array.isArray(value)) return undefined;
  return mergeRecalledBuilds(
    value.flatMap((build) => recalledBuildSchema.safeParse(build).data ?? []),
  );
}

/**
 * Joins two lists without duplicates. Keeps only the newest `MAX_RECALLED_BUILDS`. Undefined if
 * there are no builds.
 */
export function mergeRecalledBuilds(
  existing: readonly RecalledBuild[] = [],
  incoming: readonly RecalledBuild[] = [],
): readonly RecalledBuild[] | undefined {
  const builds = new Map<string, RecalledBuild>();
  for (const build of [...existing, ...incoming]) {
    const key = recalledBuildKey(build);
    if (!builds.has(key)) builds.set(key, build);
  }
  return builds.size === 0 ? undefined : [...builds.values()].slice(-MAX_RECALLED_BUILDS);
}

export function recalledBuildKey(build: RecalledBuild): string {
  const { platform, arch, version, releaseCounter, sha512 } = build;
  return JSON.stringify([platform, arch, version, releaseCounter, sha512]);
}

/**
 * A state with everything that is needed to check the staged installer against its approval again.
 */
export type SealedApproval = SealedUpdateState & {
  readonly approvedCounter: number;
  readonly approvedHistoryJwsSha256: string;
  readonly approvedFreshnessIssuedAt: string;
  readonly approvedFreshnessExpiresAt: string;
};

export function hasSealedApprovalReceipt(state: SealedUpdateState): state is SealedApproval {
  return (
    state.pendingApproved === true &&
    state.approvedVersion !== '' &&
    state.approvedSha512 !== '' &&
    (state.approvedCounter ?? 0) > 0 &&
    state.approvedHistoryJwsSha256 !== undefined &&
    sealedFreshness(state) !== undefined
  );
}

/** Returns the validity period of the manifest with which the last approval was given. */
export function sealedFreshness(state: SealedUpdateState | undefined): FreshnessWindow | undefined {
  const { approvedFreshnessIssuedAt: issuedAt, approvedFreshnessExpiresAt: expiresAt } =
    state ?? {};
  return issuedAt === undefined || expiresAt === undefined ? undefined : { issuedAt, expiresAt };
}

/** Returns the identity of the staged file that was approved. */
export function sealedFileIdentity(state: SealedUpdateState): FileIdentity | undefined {
  const { stagedSizeBytes: sizeBytes, stagedMtimeMs: mtimeMs, stagedFileId: fileId } = state;
  if (sizeBytes === undefined || mtimeMs === undefined || fileId === undefined) return undefined;
  return { sizeBytes, mtimeMs, fileId };
}

/**
 * Combines a new state with the stored one, so that counters and time never go back and recalled
 * builds are kept.
 */
export function mergeSealedMonotonic(
  existing: SealedUpdateState,
  next: SealedUpdateState,
): SealedUpdateState {
  const isOlderApproval = next.highWaterCounter < existing.highWaterCounter;
  const isNewerDeny = next.denyGeneration > existing.denyGeneration;
  return {
    ...next,
    ...(isOlderApproval && approvalOf(existing)),
    highWaterCounter: Math.max(existing.highWaterCounter, next.highWaterCounter),
    denyGeneration: Math.max(existing.denyGeneration, next.denyGeneration),
    denyDigest: isNewerDeny ? next.denyDigest : (existing.denyDigest ?? next.denyDigest),
    lastTrustedTime: laterTime(existing.lastTrustedTime, next.lastTrustedTime),
    recalledBuilds: mergeRecalledBuilds(existing.recalledBuilds, next.recalledBuilds),
  };
}

function approvalOf(state: SealedUpdateState) {
  return {
    approvedVersion: state.approvedVersion,
    approvedSha512: state.approvedSha512,
    approvedSha256: state.approvedSha256,
    approvedCounter: state.approvedCounter,
    approvedHistoryJwsSha256: state.approvedHistoryJwsSha256,
    approvedFreshnessIssuedAt: state.approvedFreshnessIssuedAt,
    approvedFreshnessExpiresAt: state.approvedFreshnessExpiresAt,
  };
}

/** Returns the later time, or `stored` if `candidate` is invalid. */
export function laterTime(stored: string, candidate: string): string {
  return Date.parse(candidate) >= Date.parse(stored) ? candidate : stored;
}
