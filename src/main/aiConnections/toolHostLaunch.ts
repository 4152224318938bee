import { resolve } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import { isToolHostThere, ROOT, TOOL_HOST } from '../../../scripts/setup/installed.js';
import { type ToolHostEntry, variablesOf } from './toolHostEntry.ts';

/** How an AI application starts the tool host of this program, still without a credential. */
export function resolveMcpLaunch(): ToolHostEntry {
  if (!isToolHostThere()) throw new Error(NOT_BUILT);
  const { execPath, env } = process;
  const configHome = env['XDG_CONFIG_HOME'];
  return {
    command: execPath,
    args: [TOOL_HOST],
    env: {
      [APP_PATH_VARIABLE]: resolve(ROOT),
      // An AI application might not pass this variable on, and without it the tool host would look
      // for its files in another folder.
      ...(configHome && { XDG_CONFIG_HOME: configHome }),
    },
  };
}

const APP_PATH_VARIABLE = 'ZQ_MCP_APP_PATH';

const NOT_BUILT =
  'The MCP stdio host has not been built in this checkout, so no client config can point at it. Run “node setup.mjs”, then open Settings → Connect your AI again.';

/** Whether the entry in an AI application's settings still starts this program. */
export function launchMatches(entry: JsonRecord, launch: ToolHostEntry): boolean {
  const { command, args } = entry;
  const appPath = variablesOf(entry)[APP_PATH_VARIABLE];
  return isDeepStrictEqual(
    { command, args, appPath },
    { command: launch.command, args: launch.args, appPath: launch.env[APP_PATH_VARIABLE] },
  );
}
