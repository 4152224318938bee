/** The id of the element that contains the window's page, but not the lock. */
export const INACTIVITY_LOCK_APP_ROOT_ID = 'kestrix-app-root';

/** Hides the page behind the lock from sight, input and assistive technology, or shows it again. */
export function setAppRootIsolated(isolated: boolean): void {
  const root = document.getElementById(INACTIVITY_LOCK_APP_ROOT_ID);
  root?.toggleAttribute('inert', isolated);
  if (isolated) root?.setAttribute('aria-hidden', 'true');
  else root?.removeAttribute('aria-hidden');
}
