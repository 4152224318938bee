import { useEffect, useEffectEvent, useState } from 'react';
import type { Answer } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { AdviserApi, AdviserState } from '#window-bridge/adviserApi.ts';
import { useLibraryUpdated } from '../library/libraryUpdated.ts';

const ADVISER_CHANGED_EVENT = 'corvanta:adviser-changed';

/**
 * To be called when the advisers have changed, or who of them is working, so that open pages show
 * it at once.
 */
export function announceActingAdviser(): void {
  dispatchEvent(new Event(ADVISER_CHANGED_EVENT));
}

/** Who is working. Null if that is unknown. */
export function useActingAdviser(adviser: AdviserApi): AdvisorIdentity | null {
  const state = useAdviserState(adviser);
  return state?.ok ? state.value.acting : null;
}

/** The known advisers, and who of them is working. Null until this is read. */
export function useAdviserState(adviser: AdviserApi): Answer<AdviserState> | null {
  const [state, setState] = useState<Answer<AdviserState> | null>(null);
  const read = useEffectEvent(async () => setState(await adviser.getState()));
  useEffect(() => {
    read();
    addEventListener(ADVISER_CHANGED_EVENT, read);
    return () => removeEventListener(ADVISER_CHANGED_EVENT, read);
  }, []);
  // Removing a firm from this computer also removes its advisers.
  useLibraryUpdated(() => read());
  return state;
}
