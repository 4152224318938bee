import '#planner-ui/kit/theme.css';
import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { INACTIVITY_LOCK_APP_ROOT_ID } from '#planner-ui/lock/appRootIsolation.ts';
import { InactivityLockOverlay } from '#planner-ui/lock/InactivityLockOverlay.tsx';
import { PLANNER_PAGES } from '#planner-ui/plannerPages.ts';
import { ClientPresentationScreen } from '#planner-ui/presentation/ClientPresentationScreen.tsx';
import type { PageRecord } from '#planner-ui/routes/pageRecord.ts';
import { collectPages } from '#planner-ui/routes/pages.tsx';
import { applyTheme, storedTheme } from '#planner-ui/shell/theme.ts';
import { KestrixProgram } from './shell/KestrixProgram.tsx';

applyTheme(storedTheme());

const ADVISER_PAGES = import.meta.glob<PageRecord>('./**/page.ts', { eager: true, import: 'page' });
const pages = collectPages([...PLANNER_PAGES, ...Object.values(ADVISER_PAGES)]);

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
          <KestrixProgram appVersion={__APP_VERSION__} desktop={desktop ?? null} pages={pages} />
        </BrowserRouter>
      )}
    </div>
    {lock && <InactivityLockOverlay lock={lock} />}
  </>,
);
