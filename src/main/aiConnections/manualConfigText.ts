import { ENTRY_KEY, type ToolHostEntry } from './toolHostEntry.ts';

/** The complete settings of an AI application that has no other settings. */
export function formatMcpConfigJson({ command, args, env }: ToolHostEntry): string {
  const mcpServers = { [ENTRY_KEY]: { command, args, env } };
  return `${JSON.stringify({ mcpServers }, null, 2)}\n`;
}

/** The program's entry for Codex's settings, which are in TOML. */
export function formatCodexEntryToml({ command, args, env }: ToolHostEntry): string {
  return [
    `[mcp_servers.${ENTRY_KEY}]`,
    `command = ${tomlText(command)}`,
    `args = [${args.map(tomlText).join(', ')}]`,
    '',
    `[mcp_servers.${ENTRY_KEY}.env]`,
    ...Object.entries(env).map(([name, value]) => `${name} = ${tomlText(value)}`),
    '',
  ].join('\n');
}

/**
 * TOML reads the escapes that `JSON.stringify` writes, but also requires one for the character
 * U+007F.
 */
function tomlText(text: string): string {
  return JSON.stringify(text).replaceAll('\u007F', '\\u007F');
}
