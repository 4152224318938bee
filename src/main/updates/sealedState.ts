import { z } from 'zod';
import { type FreshnessWindow, sha256Digest, updateArch, updatePlatform } from './documents.ts';
import { UPDATE_CHANNEL } from './release.ts';
import type { FileIdentity } from './stagedFile.ts';

/** So many that a feed recalls no more, and few enough for a small file. */
export const MAX_RECALLED_BUILDS = 200;

const date = z.string().refine((text) => !Number.isNaN(Date.parse(text)));
const counter = z.int().nonnegative();

/** A value that is left out when it has another type: the rest of the state matters more. */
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

/** One build that was recalled, and that can never be approved again. */
export type RecalledBuild = z.output<typeof recalledBuildSchema>;

const stateSchema = z.object({
  channel: z.literal(UPDATE_CHANNEL),
  /** The highest release counter that was ever approved. */
  highWaterCounter: counter,
  approvedVersion: z.string(),
  /** Of the installer that was approved last. */
  approvedSha512: z.string(),
  /** Of the newest deny document that was accepted. */
  denyGeneration: counter,
  lastTrustedTime: date,
  approvedSha256: lenient(z.string()),
  approvedCounter: lenient(z.int()),
  /** Of the release's own manifest, as it was signed. */
  approvedHistoryJwsSha256: sha256Digest.optional(),
  approvedFreshnessIssuedAt: date.optional(),
  approvedFreshnessExpiresAt: date.optional(),
  denyDigest: lenient(z.string()),
  /** A staged installer waits for the restart. */
  pendingApproved: lenient(z.boolean()),
  stagedSizeBytes: lenient(z.int()),
  stagedMtimeMs: lenient(z.number()),
  stagedFileId: lenient(z.string()),
  /** The oldest first. */
  recalledBuilds: z.unknown().transform(parseRecalledBuilds).optional(),
});

/** What the update gate must never forget, nor let anybody turn back. */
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

/** Each build once, and the newest of them when there are too many; absent when there is none. */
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

/** The approval of a staged installer, whole enough to check the installer against it once more. */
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

/** The window that vouched for the last approval. */
export function sealedFreshness(state: SealedUpdateState | undefined): FreshnessWindow | undefined {
  const { approvedFreshnessIssuedAt: issuedAt, approvedFreshnessExpiresAt: expiresAt } =
    state ?? {};
  return issuedAt === undefined || expiresAt === undefined ? undefined : { issuedAt, expiresAt };
}

/** The staged file that was approved. */
export function sealedFileIdentity(state: SealedUpdateState): FileIdentity | undefined {
  const { stagedSizeBytes: sizeBytes, stagedMtimeMs: mtimeMs, stagedFileId: fileId } = state;
  if (sizeBytes === undefined || mtimeMs === undefined || fileId === undefined) return undefined;
  return { sizeBytes, mtimeMs, fileId };
}

/** What to write over a stored state, so that nothing in it goes back. */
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

/** The candidate, unless it cannot be read or is the earlier one. */
export function laterTime(stored: string, candidate: string): string {
  return Date.parse(candidate) >= Date.parse(stored) ? candidate : stored;
}
