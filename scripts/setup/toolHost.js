import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { TOOL_HOST } from './installed.js';

export function writeToolHost() {
  mkdirSync(dirname(TOOL_HOST), { recursive: true });
  writeFileSync(TOOL_HOST, "import '../../src/main/mcpHost/start.js';\n");
}
