import { useEffect, useState } from 'react';
import type { FirmProfile } from '#archive-parser/records/firm/firmProfileRules.ts';
import { clientLibrary } from '../library/clientLibrary.ts';

export const FIRM_PROFILE_UPDATED_EVENT = 'corvanta:firm-profile-updated';

/**
 * To be called when the stored profile may have changed, so that reports show the new one at once.
 * Not needed if only its `defaultPacket` has changed.
 */
export function announceFirmProfile(): void {
  dispatchEvent(new Event(FIRM_PROFILE_UPDATED_EVENT));
}

/**
 * The stored firm profile, kept up to date except for its `defaultPacket`. Null until it is read,
 * and if there is none or it cannot be read.
 */
export function useFirmProfile(): FirmProfile | null {
  const [profile, setProfile] = useState<FirmProfile | null>(null);
  useEffect(() => {
    let reads = 0;
    const read = async () => {
      reads += 1;
      const ownRead = reads;
      const stored = await clientLibrary().getFirmProfile();
      // Ignores the answer if a later read has begun, because that one may have been answered
      // first.
      if (ownRead === reads) setProfile(stored.ok ? stored.value : null);
    };
    read();
    addEventListener(FIRM_PROFILE_UPDATED_EVENT, read);
    return () => {
      reads = Number.NaN;
      removeEventListener(FIRM_PROFILE_UPDATED_EVENT, read);
    };
  }, []);
  return profile;
}
