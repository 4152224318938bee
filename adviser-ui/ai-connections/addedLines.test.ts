import { expect, test } from 'vitest';
import { addedLines } from './addedLines.ts';

const ENTRY = `"corvanta": {
      "command": "node",
      "env": { "ZQ_MCP_CREDENTIAL": "••••••••" }
    }`;

test.each([
  [
    'beside others',
    'add-entry',
    [
      '{\n  "note": "{ \\" }",\n  "mcpServers": {\n',
      `    ${ENTRY},\n`,
      '    "files": {}\n  }\n}\n',
    ],
  ],
  [
    'with its surroundings',
    'add-mcpservers',
    ['{\n', `  "mcpServers": {\n    ${ENTRY}\n  },\n`, '  "theme": 1\n}'],
  ],
  ['as the whole file', 'create', ['', `{ "mcpServers": { ${ENTRY} } }\n`, '']],
  [
    'in a single line',
    'replace-entry',
    ['', '{"mcpServers":{"corvanta":{"env":{"C":"••••••••"}}}}', ''],
  ],
] as const)('marks the new lines %s', (_, action, [before, added, after]) => {
  const maskedAfterText = before + added + after;
  expect(addedLines({ action, maskedAfterText })).toEqual({ before, added, after });
});
