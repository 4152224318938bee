/**
 * The values that identify this program in the update feed, and those that decide which releases it
 * accepts. A release build sets its feed, its counter and `IS_PRODUCTION_FEED_ALLOWED` here, and
 * its public keys in `trustedKeys.json`. Without a key no update is ever accepted.
 */

import { trustedKeysFromUnknown } from './jws.ts';
import keySet from './trustedKeys.json' with { type: 'json' };

export const UPDATE_APP_ID = 'com.corvanta.kestrix';
export const UPDATE_PRODUCT = 'corvanta-kestrix';
export const UPDATE_CHANNEL = 'stable';
export const UPDATE_REPOSITORY = 'corvanta/kestrix';

/** The common name in the maker's code-signing certificate. */
export const UPDATE_PUBLISHER = 'Corvanta';

export const UPDATE_FEED = 'https://updates.corvanta.invalid/';
export const PINNED_UPDATE_KEYS = trustedKeysFromUnknown(keySet);

/** The feed's running number of this release. */
export const INSTALLED_RELEASE_COUNTER = 0;

/** Whether this build may replace itself by releases of the feed. */
export const IS_PRODUCTION_FEED_ALLOWED = false;

/**
 * For each supported system, the installer's role in a manifest, and the file in which the updater
 * looks for the newest release.
 */
export const UPDATE_PLATFORMS = {
  win32: { installerRole: 'windows-installer', releaseDescription: 'latest.yml' },
  darwin: { installerRole: 'mac-archive', releaseDescription: 'latest-mac.yml' },
  linux: { installerRole: 'linux-package', releaseDescription: 'latest-linux.yml' },
} as const;

export type UpdatePlatform = keyof typeof UPDATE_PLATFORMS;

export const UPDATE_ARCHES = ['x64', 'arm64'] as const;

export type UpdateArch = (typeof UPDATE_ARCHES)[number];
