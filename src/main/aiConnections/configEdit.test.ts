import { expect, test } from 'vitest';
import { previewMerge } from './configEdit.ts';

const entry = { command: 'node', args: ['host'], env: {} };
const merged = (text: string | null, mayReplace = () => true) => {
  const edit = previewMerge(text, entry, mayReplace);
  return edit.ok ? edit.afterText : edit.reason;
};
/** The program's entry, indented like its key. */
const ours = (indent: string) =>
  `"corvanta": ${JSON.stringify(entry, null, 2).replaceAll('\n', `\n${indent}`)}`;

test.each([
  ['no file', null, `{\n  "mcpServers": {\n    ${ours('    ')}\n  }\n}\n`],
  ['an empty object', '{}', `{\n  "mcpServers": {\n    ${ours('    ')}\n  }\n}`],
  [
    'other settings',
    '{ "theme" : "dark",\n  "zoom":1.50 }\n\n',
    `{ "mcpServers": {\n    ${ours('    ')}\n  },\n  "theme" : "dark",\n  "zoom":1.50 }\n\n`,
  ],
  [
    'another server, indented by tabs',
    '{\n\t"mcpServers": {\n\t\t"a": {"args":["}\\"{"]}\n\t}\n}',
    `{\n\t"mcpServers": {\n\t\t${ours('\t\t')},\n\t\t"a": {"args":["}\\"{"]}\n\t}\n}`,
  ],
  [
    'an old entry between others, written with escapes',
    '{\n "mcp\\u0053ervers": {"a":1,\n   "corvanta" : null, "b":[2]}}',
    `{\n "mcp\\u0053ervers": {"a":1,\n   ${ours('   ').replace(':', ' :')}, "b":[2]}}`,
  ],
  [
    'a byte-order mark, and line ends of Windows',
    '\uFEFF{\r\n  "a": 1\r\n}\r\n',
    `\uFEFF{\r\n  "mcpServers": {\n    ${ours('    ')}\n  },\n  "a": 1\r\n}\r\n`.replaceAll(
      /\r?\n/g,
      '\r\n',
    ),
  ],
])('%s: our entry goes in, and every other byte stays', (_, before, after) => {
  expect(merged(before)).toBe(after);
});

test.each([
  ['\uFEFF \n', 'empty'],
  ['{ "a": 1, }', 'not-json'],
  ['{ "a": 1 } // mine', 'not-json'],
  ['[{}]', 'root-not-object'],
  ['{"mcpServers":{},"mcpServers":{}}', 'mcpservers-duplicated'],
  ['{"mcpServers":[]}', 'mcpservers-not-object'],
  ['{"mcpServers":null}', 'mcpservers-not-object'],
  ['{"mcpServers":{"corvanta":{},"corvanta":{}}}', 'entry-duplicated'],
])('%s is refused', (text, reason) => {
  expect(merged(text)).toBe(reason);
});

test('an entry that still serves somebody stays', () => {
  expect(merged('{"mcpServers":{"corvanta":{}}}', () => false)).toBe('entry-exists');
});
