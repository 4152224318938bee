import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { Card } from '#planner-ui/kit/Card.tsx';
import type { LibraryClosedReason } from '#window-bridge/library/libraryApi.ts';
import styles from './LibraryUnavailableScreen.module.css';

/** Stands in place of the library while it cannot be opened. */
export function LibraryUnavailableScreen({ reason }: { readonly reason: LibraryClosedReason }) {
  const { title, paragraphs } = textsFor(reason);
  const lacksKey = reason === 'key_unavailable' || reason === 'key_mismatch';
  return (
    <main className={styles['page']} role="alert">
      <Card title={title}>
        {paragraphs.map((paragraph) => (
          <p key={paragraph}>{paragraph}</p>
        ))}
        {lacksKey && (
          <WayBack>
            If secure key storage is temporarily unavailable, restore access to it and reopen
            Corvanta Kestrix. If the key was lost,
          </WayBack>
        )}
        {reason === 'open_failed' && (
          <WayBack>
            Make sure that this computer has room left and that Corvanta Kestrix is up to date, then
            reopen it. If this message returns, the library may be damaged. In that case,
          </WayBack>
        )}
      </Card>
    </main>
  );
}

/** Explains how to go on with a backup if the library may never open again. */
function WayBack({ children: firstSteps }: { readonly children: ReactNode }) {
  return (
    <>
      <p>
        {firstSteps} open Corvanta Kestrix on a new machine or operating-system account to create a
        fresh library. Then restore a complete backup from <strong>Settings &gt; Backups</strong>.
      </p>
      <p>
        Your backups open without this library and its key. Take the latest one with you:{' '}
        <Link to="/settings#backups">Settings</Link> tells where it is, and can check it.
      </p>
    </>
  );
}

function textsFor(reason: LibraryClosedReason) {
  switch (reason) {
    case 'key_unavailable':
      return keyTexts('The saved library key is missing or the operating system cannot unwrap it.');
    case 'key_mismatch':
      return keyTexts('The saved library key does not match this library.');
    case 'activation_recovery_blocked':
      return recoveryTexts('Restore', 'an interrupted restore');
    case 'offboarding_recovery_blocked':
      return recoveryTexts('Offboarding', 'interrupted offboarding');
    default:
      return {
        title: 'Your library is unavailable',
        paragraphs: ['The local library could not be opened.'],
      };
  }
}

function keyTexts(cause: string) {
  return {
    title: 'Your encrypted library can’t be opened',
    paragraphs: [
      cause,
      'The encrypted library cannot be opened without its matching key. This is by design; Corvanta does not have a recovery key or bypass.',
    ],
  };
}

function recoveryTexts(what: 'Restore' | 'Offboarding', interrupted: string) {
  return {
    title: `${what} recovery needs attention`,
    paragraphs: [
      `Corvanta paused library access because ${interrupted} could not be resolved safely.`,
      `No library generation was opened, and the ${what.toLowerCase()} recovery record was kept unchanged to prevent data loss.`,
      'Close Corvanta Kestrix and reopen it to retry recovery. If this message returns, keep the app closed and contact Corvanta support before restoring, offboarding, or editing.',
    ],
  };
}
