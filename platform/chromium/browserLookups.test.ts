import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { forbidLookups } from './browserLookups.ts';

test('a browser may ask no name server, whatever else its profile says', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lookups-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'Local State');
  const dns_over_https = { mode: 'secure', templates: 'https://127.0.0.1:9/' };
  forbidLookups(folder);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ dns_over_https });

  writeFileSync(file, '{"legacy":{"profile":1},"dns_over_https":{"mode":"automatic"}}');
  forbidLookups(folder);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({
    legacy: { profile: 1 },
    dns_over_https,
  });
});
