import { type ReactNode, useState } from 'react';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import type { AdviserApi } from '#window-bridge/adviserApi.ts';
import { AdviserPanel } from '../settings/AdviserPanel.tsx';
import styles from './AsksWhoIsWorking.module.css';
import { useAdviserState } from './useActingAdviser.ts';

interface AsksWhoIsWorkingProps {
  readonly adviser: AdviserApi;
  /** The title of the page that waits for the answer. */
  readonly title: string;
  readonly children: ReactNode;
}

/**
 * Asks who is working before it shows the page, because the firm's records name the adviser who
 * decides. Asks nothing if that is known, or if the library is a personal one.
 */
export function AsksWhoIsWorking({ adviser, title, children }: AsksWhoIsWorkingProps) {
  const state = useAdviserState(adviser);
  const [isAnswered, setAnswered] = useState(false);
  if (!state) return null;
  // If the list of advisers cannot be read, nobody could answer, so the page is shown without
  // asking.
  const isMissing = state.ok && state.value.libraryKind === 'firm' && !state.value.acting;
  return isMissing ? (
    <main className={styles['page']}>
      <h1>{title}</h1>
      <AdviserPanel adviser={adviser} onActing={() => setAnswered(true)} />
    </main>
  ) : (
    <TakesFocus isWanted={isAnswered}>{children}</TakesFocus>
  );
}
