import { homedir } from 'node:os';
import { join } from 'node:path';

/** The folders in which programs on this operating system store a user's settings and caches. */
export function userFolders(): { settings: string; localData: string } {
  const { env, platform } = process;
  const home = homedir();
  if (platform === 'win32') {
    return {
      settings: env['APPDATA'] ?? join(home, 'AppData', 'Roaming'),
      localData: env['LOCALAPPDATA'] ?? join(home, 'AppData', 'Local'),
    };
  }
  if (platform === 'darwin') {
    const library = join(home, 'Library');
    return { settings: join(library, 'Application Support'), localData: join(library, 'Caches') };
  }
  return {
    settings: env['XDG_CONFIG_HOME'] || join(home, '.config'),
    localData: env['XDG_CACHE_HOME'] || join(home, '.cache'),
  };
}
