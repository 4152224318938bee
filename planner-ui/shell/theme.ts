import { readLocal, writeLocal } from '../plans/localStore.ts';

export type ThemePreference = 'light' | 'dark' | 'system';

const THEME_KEY = 'corvanta.theme';

export function storedTheme(): ThemePreference {
  const stored = readLocal(THEME_KEY);
  return stored === 'light' || stored === 'dark' ? stored : 'system';
}

export function chooseTheme(preference: ThemePreference): void {
  writeLocal(THEME_KEY, preference);
  applyTheme(preference);
}

/** Applies the theme whenever another window changes it, until the returned function is called. */
export function followStoredTheme(): () => void {
  const follow = ({ key }: StorageEvent) => {
    if (key === THEME_KEY) applyTheme(storedTheme());
  };
  addEventListener('storage', follow);
  return () => removeEventListener('storage', follow);
}

/** Without `data-theme`, the styles follow the system. */
export function applyTheme(preference: ThemePreference): void {
  if (preference === 'system') delete document.documentElement.dataset['theme'];
  else document.documentElement.dataset['theme'] = preference;
}
