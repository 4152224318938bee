/*
 * Connects the updater, the pages and the update gate. A controller exists only in a packaged
 * build that may replace itself and runs on a supported target; everywhere else null stands for
 * "updates are off". With a controller, the updater's reports flow into it, and what it announces
 * goes to the primary window. The subscriptions of the last registration are kept in the module,
 * so that registering again replaces them.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { z } from 'zod';
import type { Unsubscribe } from '#platform/announcer.ts';
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import { updateChannels } from '#window-bridge/updatesApi.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import type { LogCrashEvent } from '../log/crashLog.ts';
import type { KeyProtectionService } from '../optionalServices.ts';
import { getPrimaryWindow } from '../windows/registry.ts';
import { tellPage } from '../windows/tellPage.ts';
import { createPowerShellAuthenticodeVerifier } from './authenticode.ts';
import { UpdateController } from './controller.ts';
import { updateArch, updatePlatform } from './documents.ts';
import type { UpdateTarget } from './feed.ts';
import { createHttpsTransport } from './httpsTransport.ts';
import {
  INSTALLED_RELEASE_COUNTER,
  IS_PRODUCTION_FEED_ALLOWED,
  PINNED_UPDATE_KEYS,
} from './release.ts';
import { createSealedStateStore } from './sealedStore.ts';
import { readUpdaterCacheDirName, resolveUpdaterCacheRoot } from './updaterCache.ts';

let listening: readonly Unsubscribe[] = [];

/**
 * In a packaged build that may replace itself, lets the updater find and download releases, and the
 * update gate decide about them.
 */
export function registerUpdates(
  platform: DesktopPlatform,
  log: LogCrashEvent,
  keyProtection: KeyProtectionService | null,
  isProductionFeedAllowed = IS_PRODUCTION_FEED_ALLOWED,
): void {
  const { application, messages, updater } = platform;
  // The old listeners go first. Otherwise a second registration would log each error twice and
  // pass each download to two controllers.
  for (const stop of listening) stop();
  listening = [];
  const target = targetOf(process);
  // Because `isOn` and `target` are constants, TypeScript knows in the next line that `target` is
  // defined when `isOn` is true.
  const isOn = application.facts.packaged && isProductionFeedAllowed && target !== undefined;
  const controller = isOn ? createController(platform, log, keyProtection, target) : null;
  // Registered before the early returns below, so that pages get an answer in an unpackaged
  // program too: null for the pending update, and no effect for a restart.
  handleTrusted(messages, updateChannels, {
    getPending: () => controller?.pendingStatus() ?? null,
    restartToUpdate: () => controller?.installVerifiedPendingUpdate(),
  });
  if (!application.facts.packaged) return;

  // Quitting the program never installs an update. A staged installer runs only after the gate has
  // approved it again.
  updater.configure({ downloadAutomatically: controller !== null, installOnQuit: false });
  if (!controller) {
    log('auto-update-disabled', { reason: 'non-production-build-profile' });
    return;
  }
  // Subscribed before the check starts, so that none of its reports is missed.
  listening = [
    updater.onError(() => log('auto-update-error')),
    updater.onAvailable(({ version }) => controller.onUpdateAvailable(version)),
    updater.onDownloaded((download) => controller.onUpdateDownloaded(download)),
  ];
  // Not awaited, so the caller goes on while the check runs. The `catch` keeps a failure from
  // becoming an unhandled rejection.
  controller.reconcileThenCheck().catch(() => log('auto-update-check-failed'));
}

function createController(
  { application, keyStore, updater }: DesktopPlatform,
  log: LogCrashEvent,
  keyProtection: KeyProtectionService | null,
  target: UpdateTarget,
): UpdateController {
  const { userDataFolder, facts } = application;
  const authenticode = createPowerShellAuthenticodeVerifier();
  return new UpdateController({
    log,
    updater,
    target,
    trustedKeys: PINNED_UPDATE_KEYS,
    transport: createHttpsTransport(),
    installedVersion: facts.version,
    installedCounter: INSTALLED_RELEASE_COUNTER,
    store: createSealedStateStore(
      join(userDataFolder, 'update-state.sealed'),
      {
        keyStore,
        // Without a protection service the answer is false, and a stored state then counts as
        // unreadable.
        ensureOsKeyProtection: async () => (await keyProtection?.ensureOsKeyProtection()) ?? false,
      },
      (code) => log('update-security-state-reseal-failed', { code }),
    ),
    cacheRoot: resolveUpdaterCacheRoot(
      facts.localDataFolder,
      readUpdaterCacheDirName(updaterConfiguration()),
    ),
    // Authenticode exists only on Windows. Elsewhere the result is 'skipped', which is distinct
    // from a verified signature.
    verifySignature: async (filePath) =>
      target.platform === 'win32' ? authenticode.verify(filePath) : 'skipped',
    now: () => Date.now(),
    announce: (update) => tellPage(getPrimaryWindow(), updateChannels.onUpdateReady, update),
  });
}

/** Undefined on a machine for which no releases are made. */
function targetOf({ platform, arch }: NodeJS.Process): UpdateTarget | undefined {
  // A failed parse has no `data`, so an unsupported platform or architecture gives undefined
  // instead of an exception.
  return z.object({ platform: updatePlatform, arch: updateArch }).safeParse({ platform, arch })
    .data;
}

/** The updater's own settings, which a packaged program has beside its code. */
function updaterConfiguration(): string | undefined {
  try {
    // Counted from the folder of the running module, so the three steps up must fit the place of
    // the built code.
    return readFileSync(join(import.meta.dirname, '../../../app-update.yml'), 'utf8');
  } catch {
    return undefined;
  }
}
