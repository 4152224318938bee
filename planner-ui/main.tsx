import './kit/theme.css';
import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { INACTIVITY_LOCK_APP_ROOT_ID } from './lock/appRootIsolation.ts';
import { InactivityLockOverlay } from './lock/InactivityLockOverlay.tsx';
import { ClientPresentationScreen } from './presentation/ClientPresentationScreen.tsx';
import { KestrixShell } from './shell/KestrixShell.tsx';
import { applyTheme, storedTheme } from './shell/theme.ts';

applyTheme(storedTheme());

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element with the id "root"');
const { clientPresentation, desktop } = window;
const lock = (clientPresentation ?? desktop)?.inactivityLock;
createRoot(root).render(
  <>
    <div id={INACTIVITY_LOCK_APP_ROOT_ID}>
      {clientPresentation ? (
        <ClientPresentationScreen presentation={clientPresentation} />
      ) : (
        <BrowserRouter>
          <KestrixShell appVersion={__APP_VERSION__} desktop={desktop ?? null} />
        </BrowserRouter>
      )}
    </div>
    {lock && <InactivityLockOverlay lock={lock} />}
  </>,
);
