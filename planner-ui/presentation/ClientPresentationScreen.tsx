import { useEffect, useRef, useState } from 'react';
import type {
  ClientPresentationApi,
  ClientPresentationState,
} from '#window-bridge/presentationApi.ts';
import { followStoredTheme } from '../shell/theme.ts';
import styles from './ClientPresentationScreen.module.css';
import { ClientView } from './ClientView.tsx';
import type { Bookmark } from './useLeaves.ts';

type Presentation = Pick<ClientPresentationApi, 'onState' | 'ready'>;

/**
 * The window for clients. It shows what the adviser presents, and otherwise a screen without any
 * data.
 */
export function ClientPresentationScreen({
  presentation,
}: {
  readonly presentation: Presentation;
}) {
  const state = useLatestState(presentation);
  const bookmark = useRef<Bookmark | null>(null);
  useEffect(followStoredTheme, []);
  const fontScale = state?.fontScale ?? 100;
  useEffect(() => {
    document.documentElement.style.setProperty('--text-scale', `${fontScale / 100}`);
  }, [fontScale]);
  if (state?.kind !== 'content') return <PrivacyScreen />;
  const { payload } = state;
  return <ClientView key={payload.householdName} payload={payload} bookmark={bookmark} />;
}

/** The newest state. Older ones are ignored, because states may arrive out of order. */
function useLatestState({ onState, ready }: Presentation): ClientPresentationState | null {
  const [latest, setLatest] = useState<ClientPresentationState | null>(null);
  useEffect(() => {
    const stop = onState((state) =>
      setLatest((last) => (state.sequence > (last?.sequence ?? 0) ? state : last)),
    );
    ready();
    return stop;
  }, [onState, ready]);
  return latest;
}

function PrivacyScreen() {
  return (
    <main className={styles['privacy']} aria-label="Presentation privacy screen">
      Corvanta
    </main>
  );
}
