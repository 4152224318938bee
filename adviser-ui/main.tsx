import '#planner-ui/kit/theme.css';
import { createRoot, type Root } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { INACTIVITY_LOCK_APP_ROOT_ID } from '#planner-ui/lock/appRootIsolation.ts';
import { InactivityLockOverlay } from '#planner-ui/lock/InactivityLockOverlay.tsx';
import { PLANNER_PAGES } from '#planner-ui/plannerPages.ts';
import { ClientPresentationScreen } from '#planner-ui/presentation/ClientPresentationScreen.tsx';
import type { PageRecord } from '#planner-ui/routes/pageRecord.ts';
import { collectPages, loadPageAt } from '#planner-ui/routes/pages.tsx';
import { applyTheme, storedTheme } from '#planner-ui/shell/theme.ts';
import { hasClientLibrary } from './library/clientLibrary.ts';
import { OpeningLibrary } from './library/OpeningLibrary.tsx';
import { KestrixProgram } from './shell/KestrixProgram.tsx';

applyTheme(storedTheme());

const ADVISER_PAGES = import.meta.glob<PageRecord>('./**/page.ts', { eager: true, import: 'page' });
const pages = collectPages([...PLANNER_PAGES, ...Object.values(ADVISER_PAGES)]);

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element with the id "root"');
const { clientPresentation, desktop } = window;
const lock = (clientPresentation ?? desktop)?.inactivityLock;
showWindow(createRoot(root));

/**
 * Loads the first page before rendering it: once React has shown a placeholder for a page that is
 * still loading, it holds the page back for up to 300 ms. `OpeningLibrary` is only for a longer
 * wait, such as for a keyring that asks for its password.
 */
async function showWindow(window: Root): Promise<void> {
  const placeholder = setTimeout(() => window.render(<OpeningLibrary />), 300);
  const [hasLibrary, loadedPages] = await Promise.all([
    hasClientLibrary(),
    loadPageAt(location.pathname, pages),
  ]);
  clearTimeout(placeholder);
  window.render(
    <>
      <div id={INACTIVITY_LOCK_APP_ROOT_ID}>
        {clientPresentation ? (
          <ClientPresentationScreen presentation={clientPresentation} />
        ) : (
          <BrowserRouter>
            <KestrixProgram
              appVersion={__APP_VERSION__}
              desktop={desktop ?? null}
              hasLibrary={hasLibrary}
              pages={loadedPages}
            />
          </BrowserRouter>
        )}
      </div>
      {lock && <InactivityLockOverlay lock={lock} />}
    </>,
  );
}
