const KDE_SESSIONS: readonly (string | undefined)[] = ['kde', 'kde4', 'kde-plasma'];
const KDE_WALLETS: readonly string[] = ['kwallet', 'kwallet5', 'kwallet6'];

/**
 * Whether a Linux keyring may hold the key that protects the program's secrets. One that is named
 * as a KDE wallet may do so only in a KDE session. Elsewhere, the wallet may still be locked after
 * login, and the program would wait until somebody types its password.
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
