const KDE_SESSIONS: readonly (string | undefined)[] = ['kde', 'kde4', 'kde-plasma'];
const KDE_WALLETS: readonly string[] = ['kwallet', 'kwallet5', 'kwallet6'];

/**
 * Whether a Linux keyring may hold the key of our secrets. Outside KDE nothing unlocks a wallet at
 * login, so that each use of it would wait for somebody to type its password.
 */
export function isApprovedLinuxKeyring(backend: string, env: NodeJS.ProcessEnv): boolean {
  if (backend === 'gnome_libsecret') return true;
  return KDE_WALLETS.includes(backend) && isKdeDesktopSession(env);
}

export function isKdeDesktopSession(env: NodeJS.ProcessEnv): boolean {
  const desktops = env['XDG_CURRENT_DESKTOP']?.split(':') ?? [];
  return (
    desktops.some((desktop) => desktop.trim() === 'KDE') ||
    KDE_SESSIONS.includes(env['DESKTOP_SESSION']) ||
    env['KDE_FULL_SESSION'] !== undefined
  );
}
