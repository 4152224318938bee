import { useEffect, useEffectEvent, useState } from 'react';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { readLocal, writeLocal } from '#planner-ui/plans/localStore.ts';
import { clientLibrary } from './clientLibrary.ts';
import type { DevicePlans } from './devicePlans.ts';
import type { LibraryLists } from './useLibraryLists.ts';

export const MIGRATION_DISMISSED_KEY = 'corvanta.library.migrationDismissed';

const NOT_ALL_COPIED = 'Not all plans could be copied into the library. Please try again.';
const NOT_ALL_DELETED = 'Not all unencrypted plans could be deleted. Please try again.';

/**
 * Imports `devicePlans.ts` late, because it brings in the schema of plans, for which the first page
 * must not wait.
 */
const loadDevicePlans = () => import('./devicePlans.ts');

interface DevicePlansOfferProps {
  readonly lists: LibraryLists;
  readonly tell: (notice: string) => void;
}

/**
 * Offers to copy the unencrypted plans of this device into the library, and then to delete them
 * from the device.
 */
export function DevicePlansOffer({ lists, tell }: DevicePlansOfferProps) {
  const [found, setFound] = useState<DevicePlans>({ missing: [], held: [] });
  const [isDismissed, setDismissed] = useState(() => readLocal(MIGRATION_DISMISSED_KEY) === 'true');
  const [isBusy, setBusy] = useState(false);

  const look = async () => {
    const { findDevicePlans } = await loadDevicePlans();
    await findDevicePlans().then(setFound, () => {});
  };
  const lookFirst = useEffectEvent(look);
  useEffect(() => {
    // Waits until the window has nothing more urgent to do.
    const look = requestIdleCallback(() => lookFirst());
    return () => cancelIdleCallback(look);
  }, []);

  const dismiss = () => {
    writeLocal(MIGRATION_DISMISSED_KEY, 'true');
    setDismissed(true);
  };
  const whileBusy = async (work: () => Promise<void>, failure: string) => {
    setBusy(true);
    try {
      await work();
    } catch {
      tell(failure);
    }
    await look();
    setBusy(false);
  };
  const copy = async () => {
    const clientId = lists.open?.id ?? (await makeClient());
    if (clientId === null) return;
    const { missing } = found;
    const { copyIntoLibrary } = await loadDevicePlans();
    const saved = await copyIntoLibrary(missing, clientId);
    tell(`Migrated ${saved} of ${missing.length} plan(s) into the library.`);
    // If some plans could not be copied, they are offered again.
    if (saved === missing.length) dismiss();
    lists.openClient(clientId);
    await Promise.all([lists.readClients(), lists.readPlans()]);
  };
  const makeClient = async () => {
    const made = await clientLibrary().createClient({ name: 'My plans' });
    if (made.ok) return made.value.id;
    tell(`Could not create a client for the import (${made.reason}).`);
    return null;
  };
  const remove = async () => {
    const { deleteFromDevice } = await loadDevicePlans();
    const { deleted, kept } = await deleteFromDevice();
    tell(
      kept === 0
        ? `Deleted ${deleted} unencrypted plan(s). The library has them.`
        : `Deleted ${deleted} unencrypted plan(s). The library lacks the last changes of ${kept}, so these were kept.`,
    );
  };

  const { missing, held } = found;
  if (missing.length > 0 && !isDismissed) {
    return (
      <Notice
        kind="info"
        action={
          <>
            <Button
              small
              working="Copying…"
              isWorking={isBusy}
              onClick={() => whileBusy(copy, NOT_ALL_COPIED)}
            >
              Copy into the library
            </Button>
            <Button small kind="quiet" disabled={isBusy} onClick={dismiss}>
              Leave them there
            </Button>
          </>
        }
      >
        <strong>{countOf(missing, 'lie')} on this device outside the library.</strong> Nothing
        encrypts what lies there.
      </Notice>
    );
  }
  if (held.length === 0) return null;
  return (
    <Notice
      kind="warn"
      action={
        <Button
          small
          working="Deleting…"
          isWorking={isBusy}
          onClick={() => whileBusy(remove, NOT_ALL_DELETED)}
        >
          Delete unencrypted plans
        </Button>
      }
    >
      <strong>{countOf(held, 'still lie')} on this device without encryption.</strong> The library
      has everything that is in them.
    </Notice>
  );
}

function countOf({ length }: DevicePlans['held'], verb: string): string {
  return length === 1 ? `1 plan ${verb}s` : `${length} plans ${verb}`;
}
