import { build, type Rolldown } from 'vite';
import { expect, test } from 'vitest';

test('the first page waits neither for the schema of plans nor for formatters', async () => {
  const built = await build({ logLevel: 'warn', build: { write: false, minify: false } });
  const chunks = new Map(
    (built as Rolldown.RolldownOutput).output
      .filter((file) => file.type === 'chunk')
      .map((chunk) => [chunk.fileName, chunk]),
  );
  const loaded = new Set([...chunks.values()].filter(({ isEntry }) => isEntry));
  for (const { imports } of loaded) {
    for (const name of imports) loaded.add(chunks.get(name) as Rolldown.OutputChunk);
  }
  const modules = [...loaded].flatMap(({ moduleIds }) => moduleIds);
  expect(modules).toContainEqual(expect.stringContaining('/library/LibraryScreen.tsx'));
  expect(modules.filter((name) => name.includes('/node_modules/zod/'))).toEqual([]);
  // The first `Intl.NumberFormat` and the first `Intl.DateTimeFormat` take milliseconds to create,
  // so the modules of the first page must not create any while they load.
  const formatters = [...loaded].flatMap(
    ({ code }) => code.match(/^\w+ \w+ = new Intl\..*/gm) ?? [],
  );
  expect(formatters).toEqual([]);
}, 60_000);
