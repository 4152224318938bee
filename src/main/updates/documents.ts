/*
 * Defines what a valid manifest and a valid deny document look like, and derives their types from
 * the same schemas. Input passes through one shared parser, which returns either a fully checked
 * document or undefined. The schemas are strict, so an unknown field makes a document invalid.
 * Code that receives a parsed document can therefore rely on rules that the types do not express,
 * such as the length of the validity or the presence of an installer.
 */
import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import {
  UPDATE_APP_ID,
  UPDATE_ARCHES,
  UPDATE_CHANNEL,
  UPDATE_PLATFORMS,
  UPDATE_PRODUCT,
  UPDATE_REPOSITORY,
  type UpdatePlatform,
} from './release.ts';
import { isReleaseVersion } from './versions.ts';

const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * The longest validity of a manifest. While its release is the newest, the feed has to publish the
 * manifest again before it expires.
 */
export const MANIFEST_TTL_MS = 30 * DAY_MS;
/**
 * The limit is inclusive, as it is for manifests.
 */
export const DENY_TTL_MS = 90 * DAY_MS;

/**
 * `z.enum` needs a list that is known not to be empty, but `Object.keys` returns plain strings.
 * The cast supplies both facts.
 */
export const updatePlatform = z.enum(
  Object.keys(UPDATE_PLATFORMS) as [UpdatePlatform, ...UpdatePlatform[]],
);
export const updateArch = z.enum(UPDATE_ARCHES);
/**
 * Allows lower case only, so that digests can be compared as strings.
 */
export const sha256Digest = z.string().regex(/^[\da-f]{64}$/);
/**
 * Base64 of 64 bytes: 86 characters and two padding signs.
 */
const sha512Digest = z.string().regex(/^[\dA-Za-z+/]{86}==$/);
const releaseVersion = z.string().refine(isReleaseVersion);
const runningNumber = z.int().positive();
/**
 * Refuses a time without a zone, which `Date.parse` would read as local time.
 */
const timestamp = z.iso.datetime();

/**
 * A single invalid artifact makes the whole manifest invalid, even if it is not the installer.
 */
const artifactSchema = z.strictObject({
  role: z.enum(Object.values(UPDATE_PLATFORMS).map(({ installerRole }) => installerRole)),
  /** The file's name in the feed. */
  blob: z.string().min(1),
  sizeBytes: z.int().nonnegative(),
  sha256: sha256Digest,
  sha512: sha512Digest,
});

/**
 * The refinements tie fields to each other: version 1.1.0 needs the tag `v1.1.0`, the
 * description's name must suit the platform, and the artifacts must include that platform's
 * installer.
 */
const manifestSchema = z
  .strictObject({
    schemaVersion: z.literal(1),
    appId: z.literal(UPDATE_APP_ID),
    product: z.literal(UPDATE_PRODUCT),
    channel: z.literal(UPDATE_CHANNEL),
    platform: updatePlatform,
    arch: updateArch,
    version: releaseVersion,
    releaseCounter: runningNumber,
    issuedAt: timestamp,
    expiresAt: timestamp,
    source: z.strictObject({
      repository: z.literal(UPDATE_REPOSITORY),
      commit: z.string().regex(/^[\da-f]{40}$/),
      tag: z.string(),
    }),
    updaterMetadata: z.strictObject({ blob: z.string(), sha256: sha256Digest }),
    artifacts: z.array(artifactSchema),
  })
  .refine((manifest) => isWindowWithin(manifest, MANIFEST_TTL_MS))
  .refine(({ source, version }) => source.tag === `v${version}`)
  .refine(
    ({ updaterMetadata, platform }) =>
      updaterMetadata.blob === UPDATE_PLATFORMS[platform].releaseDescription,
  )
  .refine((manifest) => installerArtifact(manifest) !== undefined);

/**
 * An entry with any other `action` invalidates the document instead of being ignored. A reason is
 * made of lower-case words or digits joined by single hyphens, so `a--b` is refused.
 */
const deniedBuildSchema = z.strictObject({
  platform: updatePlatform,
  arch: updateArch,
  version: releaseVersion,
  releaseCounter: runningNumber,
  sha512: sha512Digest,
  action: z.literal('purge'),
  reasonCode: z.string().regex(/^[\da-z]+(?:-[\da-z]+)*$/),
});

/**
 * Generations are positive, so each valid document is newer than a stored generation of 0.
 */
const denySchema = z
  .strictObject({
    schemaVersion: z.literal(1),
    appId: z.literal(UPDATE_APP_ID),
    channel: z.literal(UPDATE_CHANNEL),
    generation: runningNumber,
    issuedAt: timestamp,
    expiresAt: timestamp,
    denied: z.array(deniedBuildSchema),
  })
  .refine((document) => isWindowWithin(document, DENY_TTL_MS));

export type UpdateArtifact = z.output<typeof artifactSchema>;
/** Describes one release: the digests of its installer, and until when the feed vouches for it. */
export type UpdateManifest = z.output<typeof manifestSchema>;
/** Lists the builds that were recalled and must never be installed. */
export type UpdateDenyDocument = z.output<typeof denySchema>;

export interface FreshnessWindow {
  readonly issuedAt: string;
  readonly expiresAt: string;
}

/** Accepts bytes, text or a parsed value. Undefined if it is not a valid manifest. */
export function parseManifestPayload(input: unknown): UpdateManifest | undefined {
  return parsePayload(manifestSchema, input);
}

/**
 * Accepts the same forms of input as `parseManifestPayload`.
 */
export function parseDenyPayload(input: unknown): UpdateDenyDocument | undefined {
  return parsePayload(denySchema, input);
}

function parsePayload<T>(schema: z.ZodType<T>, input: unknown): T | undefined {
  // Bytes are decoded as UTF-8. A value that is neither bytes nor text goes to the schema as it
  // is.
  const text = input instanceof Uint8Array ? Buffer.from(input).toString() : input;
  // Malformed JSON and a failed schema both throw, and both become undefined, so the caller cannot
  // tell them apart.
  try {
    return schema.parse(typeof text === 'string' ? JSON.parse(text) : text);
  } catch {
    return undefined;
  }
}

function isWindowWithin({ issuedAt, expiresAt }: FreshnessWindow, longestMs: number): boolean {
  const length = Date.parse(expiresAt) - Date.parse(issuedAt);
  // For a manifest, exactly 30 days pass and one millisecond more does not. An empty or reversed
  // window is refused, and so is a date that cannot be parsed, because comparisons with NaN are
  // false.
  return length > 0 && length <= longestMs;
}

export function installerArtifact({
  artifacts,
  platform,
}: {
  readonly artifacts: readonly UpdateArtifact[];
  readonly platform: UpdatePlatform;
}): UpdateArtifact | undefined {
  const { installerRole } = UPDATE_PLATFORMS[platform];
  // Takes the first artifact with the platform's installer role. Later ones with the same role are
  // ignored.
  return artifacts.find(({ role }) => role === installerRole);
}

/** Whether two manifests describe the same release, whenever they were published. */
export function manifestIdentityMatches(a: UpdateManifest, b: UpdateManifest): boolean {
  // Compares nested values as well, including the order of the artifacts.
  return isDeepStrictEqual(releaseOf(a), releaseOf(b));
}

function releaseOf(manifest: UpdateManifest): object {
  // Removes the two dates and keeps the rest, so a field added to the schema later is compared
  // without a change here.
  const { issuedAt: _issuedAt, expiresAt: _expiresAt, ...release } = manifest;
  return release;
}
