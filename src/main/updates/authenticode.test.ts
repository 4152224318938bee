/*
 * Checks how a PowerShell report becomes a verdict, and how the publisher is read from a
 * certificate's subject. PowerShell is never started: each verifier gets a fake run function,
 * whose output then passes through the real parsing and classification. The last two tests call
 * the name parsers directly.
 */
import { expect, test, vi } from 'vitest';
import { createPowerShellAuthenticodeVerifier, publisherCommonName } from './authenticode.ts';
import { parseX500AttributeValues } from './distinguishedName.ts';

/**
 * Strings become the output as they are, other values as JSON. So '' fails in JSON.parse, whereas
 * null parses and is then turned away for not being an object.
 */
const reported = (report: unknown) =>
  createPowerShellAuthenticodeVerifier(async () => ({
    stdout: typeof report === 'string' ? report : JSON.stringify(report),
  })).verify('C:\\cache\\pending\\setup.exe');

// A status of "Valid" is not enough, because the common name must also equal the publisher's,
// letter case included. A list passes as an object but has no Status, hence "unavailable".
test.each<[string, unknown, string]>([
  ['the maker’s signature', { Status: 'Valid', Subject: 'CN=Corvanta, O=Corvanta, C=US' }, 'valid'],
  ['somebody else’s', { Status: 'Valid', Subject: 'CN=Corvantas' }, 'invalid'],
  ['a name in other letters', { Status: 'Valid', Subject: 'CN=CORVANTA' }, 'invalid'],
  ['a good signature of nobody', { Status: 'Valid', Subject: '' }, 'invalid'],
  ['none', { Status: 'NotSigned' }, 'invalid'],
  ['a changed file', { Status: 'HashMismatch' }, 'invalid'],
  ['no answer on revocation', { Status: 'UnknownError' }, 'unavailable'],
  ['an empty report', '', 'unavailable'],
  ['a list', [], 'unavailable'],
  ['null', null, 'unavailable'],
])('%s', async (_, report, verdict) => {
  expect(await reported(report)).toBe(verdict);
});

test('a check that fails, or that is not begun, says nothing against a file', async () => {
  const run = vi.fn(() => Promise.reject(new Error('killed')));
  const verifier = createPowerShellAuthenticodeVerifier(run);
  expect(await verifier.verify('setup.exe')).toBe('unavailable');
  expect(run).toHaveBeenCalledTimes(1);
  // Both paths are refused before the run function is called, so its count stays at 1.
  for (const path of ['', 'C:/cache/set..up.exe']) {
    expect(await verifier.verify(path)).toBe('unavailable');
  }
  expect(run).toHaveBeenCalledTimes(1);
});

// Escapes are resolved before the comparison: \61 is the hexadecimal code of "a". Two common names
// give undefined, since neither can be preferred.
test.each([
  ['CN=Corvanta\\, Inc., O=x', 'Corvanta, Inc.'],
  ['O=x + cn = "Corvanta \\"K\\", Inc." , C=US', 'Corvanta "K", Inc.'],
  ['2.5.4.3=Corvant\\61', 'Corvanta'],
  ['O=Corvanta', undefined],
  ['CN=Corvanta, CN=Other', undefined],
  ['CN=Corvanta; O=x', 'Corvanta; O=x'],
  ['CN="Corvanta', undefined],
  ['CN="Corvanta" x, O=y', undefined],
  ['Corvanta', undefined],
  [' ', undefined],
])('the publisher in %s is %s', (subject, name) => {
  expect(publisherCommonName(subject)).toBe(name);
});

test('a name is read attribute by attribute', () => {
  expect(parseX500AttributeValues('CN=a b , OU=c+L=, 1.2.3="d"')).toEqual([
    { type: 'CN', value: 'a b' },
    { type: 'OU', value: 'c' },
    { type: 'L', value: '' },
    { type: '1.2.3', value: 'd' },
  ]);
});
