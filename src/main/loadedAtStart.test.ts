import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

/**
 * A script that prints all modules which the given ones load. It fails if one of them creates a
 * formatter while it loads.
 */
const TRACE = `
  import { registerHooks } from 'node:module';
  for (const kind of ['NumberFormat', 'DateTimeFormat', 'Collator', 'ListFormat']) {
    Intl[kind] = class { constructor() { throw new Error('The start waits for a formatter') } };
  }
  const loaded = [];
  registerHooks({ load: (url, context, next) => { loaded.push(url); return next(url, context); } });
  for (const entry of process.argv.slice(1)) await import(entry);
  process.stdout.write(loaded.join('\\n'));
`;

test('the window waits neither for the projection nor for formatters', () => {
  const startFiles = ['entry.ts', 'startup.ts'].map((name) => join(import.meta.dirname, name));
  const services = startFiles.flatMap((file) =>
    [...readFileSync(file, 'utf8').matchAll(/import\('(\.\/[^']+)'\)/g)].map(([, path = '']) =>
      join(import.meta.dirname, path),
    ),
  );
  // This module is loaded while the browser opens the window.
  const library = join(import.meta.dirname, 'libraryService/libraryStartup.ts');
  const trace = ['--input-type=module', '--eval', TRACE, ...services, library];
  const loaded = execFileSync(process.execPath, trace, { encoding: 'utf8' });
  expect(loaded).toContain('/src/main/library/libraryStore.ts');
  expect(loaded).not.toMatch(/engine\/src\/(projection\/simulate|optimizer|montecarlo|insights)\//);
});
