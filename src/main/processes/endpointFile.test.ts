/*
 * Tests how an endpoint record is written, read back, validated and withdrawn, using real files in
 * temporary folders. The replaceable `rename` of `writeEndpointFile` simulates a file that cannot
 * be replaced, which leads to the fallback of writing the target directly.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { clearEndpointFile, readEndpointFile, writeEndpointFile } from './endpointFile.ts';

const endpoint = {
  port: 40_123,
  token: 'T'.repeat(43),
  pid: process.pid,
  instanceId: '0123456789abcdef',
};

/**
 * The `mcp` folder does not exist yet, so `writeEndpointFile` has to create it, and its mode can
 * be checked.
 */
function freshFile(): string {
  return join(mkdtempSync(join(tmpdir(), 'endpoint-')), 'mcp', 'backend.json');
}

test('what a server publishes is found, by this user alone, until that server withdraws it', () => {
  const file = freshFile();
  expect(readEndpointFile(file)).toEqual({ kind: 'absent' });
  writeEndpointFile(file, endpoint);
  // The record carries the pid of this test process, so the check for a live process passes.
  expect(readEndpointFile(file, { requireLivePid: true })).toEqual({ kind: 'ok', endpoint });
  if (process.platform !== 'win32') {
    expect(statSync(file).mode & 0o777).toBe(0o600);
    expect(statSync(join(file, '..')).mode & 0o777).toBe(0o700);
  }

  clearEndpointFile(file, 'of an earlier server');
  expect(readEndpointFile(file).kind).toBe('ok');
  clearEndpointFile(file, endpoint.instanceId);
  expect(readEndpointFile(file)).toEqual({ kind: 'absent' });
});

test('where the file cannot be replaced it is written over', () => {
  const file = freshFile();
  const refused = new Error('in use');
  const heard: unknown[] = [];
  writeEndpointFile(file, endpoint, {
    rename: () => {
      throw refused;
    },
    onRenameFallback: (error) => heard.push(error),
  });
  expect(heard).toEqual([refused]);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual(endpoint);
  // The temporary file, `backend.json.<pid>.tmp`, must be gone after the fallback too.
  expect(readdirSync(join(file, '..'))).toEqual(['backend.json']);
});

test('a stage that somebody holds keeps no server from publishing itself', () => {
  const file = freshFile();
  writeEndpointFile(file, endpoint, {
    rename(stage) {
      rmSync(stage);
      // A folder cannot be deleted as a file, so deleting the temporary file fails.
      mkdirSync(stage);
      // Starts the fallback, in which `removeStage` swallows the failed deletion and the record is
      // still written to `file`.
      throw new Error('in use');
    },
  });
  expect(readEndpointFile(file)).toEqual({ kind: 'ok', endpoint });
});

test('a record counts only whole', () => {
  const file = freshFile();
  writeEndpointFile(file, endpoint);
  const readBack = (text: string) => {
    writeFileSync(file, text);
    return readEndpointFile(file);
  };
  // Unknown fields are dropped and do not make the record invalid.
  expect(readBack(JSON.stringify({ ...endpoint, more: 1 }))).toEqual({ kind: 'ok', endpoint });
  // Each change breaks one rule: ports run from 1 to 65535, so 0 and 65536 fall just outside, and
  // `short` has 5 characters where 32 are needed.
  const damaged = [
    { port: 0 },
    { port: 65_536 },
    { pid: 0 },
    { pid: 1.5 },
    { instanceId: '' },
    { token: 'short' },
  ].map((change) => JSON.stringify({ ...endpoint, ...change }));
  for (const text of [...damaged, 'null', '', '{"port":1}']) {
    expect(readBack(text), text).toEqual({ kind: 'unreadable' });
  }
});
