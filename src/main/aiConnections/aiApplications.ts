import { existsSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { AiClient } from '#window-bridge/aiConnectionsApi.ts';

interface ClientDefinition
  extends Pick<AiClient, 'id' | 'displayName' | 'format' | 'autoWritable' | 'restartHint'> {
  /**
   * Where the application may keep its settings. It reads one of these files, depending on the
   * operating system and on how it was installed.
   */
  readonly settingsFiles: readonly (readonly [folder: keyof SettingsFolders, path: string])[];
}

const CLIENT_DEFINITIONS: readonly ClientDefinition[] = [
  {
    id: 'claude-desktop',
    displayName: 'Claude Desktop',
    format: 'json',
    autoWritable: true,
    restartHint: 'Restart Claude Desktop to finish.',
    settingsFiles: [
      ['appData', 'Claude/claude_desktop_config.json'],
      // The application's Windows package may read one of these two files instead.
      [
        'localAppData',
        'Packages/Claude_pzs8sxrjxfjjc/LocalCache/Roaming/Claude/claude_desktop_config.json',
      ],
      ['localAppData', 'Claude-Data/claude_pzs8sxrjxfjjc/claude_desktop_config.json'],
      ['configHome', 'Claude/claude_desktop_config.json'],
    ],
  },
  {
    id: 'cursor',
    displayName: 'Cursor',
    format: 'json',
    autoWritable: true,
    restartHint: 'Fully quit and reopen Cursor to finish.',
    settingsFiles: [
      ['userProfile', '.cursor/mcp.json'],
      ['home', '.cursor/mcp.json'],
    ],
  },
  {
    id: 'codex',
    displayName: 'Codex',
    format: 'toml',
    // The program cannot change a TOML file and keep the rest of it as it is.
    autoWritable: false,
    restartHint: 'Restart Codex to finish.',
    settingsFiles: [
      ['userProfile', '.codex/config.toml'],
      ['home', '.codex/config.toml'],
    ],
  },
];

/**
 * The AI applications that the planner knows, and where each may keep its settings on this
 * computer.
 */
export function detectClients(
  machine: Pick<NodeJS.Process, 'platform' | 'env'> = process,
): readonly AiClient[] {
  const folders = settingsFoldersOf(machine);
  return CLIENT_DEFINITIONS.map(({ settingsFiles, ...definition }) => {
    const paths = settingsFiles.flatMap(([name, path]) => {
      const folder = folders[name];
      return folder ? join(folder, path) : [];
    });
    const candidates = [...new Set(paths)].map((path) => ({ path, exists: existsSync(path) }));
    const existingPaths = candidates.filter(({ exists }) => exists).map(({ path }) => path);
    return { ...definition, candidates, detected: existingPaths.length > 0, existingPaths };
  });
}

type SettingsFolders = ReturnType<typeof settingsFoldersOf>;

function settingsFoldersOf({ platform, env }: Pick<NodeJS.Process, 'platform' | 'env'>) {
  const isLinux = platform === 'linux';
  const home = isLinux ? env['HOME'] : undefined;
  const defaultConfigHome = home && join(home, '.config');
  return {
    appData: env['APPDATA'],
    localAppData: env['LOCALAPPDATA'],
    userProfile: env['USERPROFILE'],
    home,
    configHome: isLinux ? env['XDG_CONFIG_HOME'] || defaultConfigHome : undefined,
  };
}

/**
 * The settings file that the application most likely reads: the one that was changed last, or else
 * the first whose folder exists. Null if there is neither.
 */
export function targetPathFor({ existingPaths, candidates }: AiClient): string | null {
  const [lastChanged] = existingPaths
    .map((path) => ({ path, changedMs: statSync(path).mtimeMs }))
    .sort((a, b) => b.changedMs - a.changedMs);
  const firstWithFolder = candidates.find(({ path }) => existsSync(dirname(path)));
  return (lastChanged ?? firstWithFolder)?.path ?? null;
}

/** The application that may read a settings file. */
export function clientOfSettings(path: string): AiClient | undefined {
  return detectClients().find(({ candidates }) => candidates.some((one) => one.path === path));
}
