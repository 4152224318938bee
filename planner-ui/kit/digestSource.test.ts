import { afterEach, expect, test, vi } from 'vitest';
import { digestSource } from './digestSource.ts';

afterEach(() => vi.restoreAllMocks());

test('tells a file by its bytes, given as text or raw', async () => {
  // The published digest of "abc".
  const sha256 = 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad';
  expect(await digestSource('abc')).toEqual({ sha256, bytes: 3 });
  expect(await digestSource(new Uint8Array([97, 98, 99]))).toEqual({ sha256, bytes: 3 });
  expect(await digestSource('é')).toMatchObject({ bytes: 2 });
});

test('lets an import go on where the window refuses to digest', async () => {
  vi.spyOn(crypto.subtle, 'digest').mockRejectedValue(new Error('Not here'));
  expect(await digestSource('abc')).toEqual({ sha256: '', bytes: 3 });
});
