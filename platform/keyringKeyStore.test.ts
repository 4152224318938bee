/*
 * Tests the sealing of texts under a key from a keyring, first against a keyring in memory and
 * then against a real one where it is installed. A new store over the same keyring stands for
 * another process, because the two share nothing but the secret. Switching the keyring between
 * missing, locked and open shows when a store may make a key and when it must refuse.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { type Keyring, KeyringKeyStore } from './keyringKeyStore.ts';

const SECRET = 'Schlüssel „42“\n';

/** A keyring in memory that can be missing or locked. */
class TestKeyring implements Keyring {
  secret: Uint8Array<ArrayBuffer> | null = null;
  isMissing = false;
  /** A locked keyring shows no secret until one is stored. */
  isLocked = false;

  async read() {
    if (this.isMissing) throw new Error('There is no keyring');
    // A caller gets a copy, so changing the returned bytes does not change the keyring. Locked and
    // empty look the same: null.
    return this.isLocked ? null : this.secret && new Uint8Array(this.secret);
  }
  async keep(secret: Uint8Array<ArrayBuffer>) {
    if (this.isMissing) throw new Error('There is no keyring');
    this.isLocked = false;
    // The first secret stays. A store that comes second has to use what the keyring holds, not
    // what it offered.
    this.secret ??= new Uint8Array(secret);
  }
}

const storeOf = (keyring: Keyring, hasSealed = false) =>
  new KeyringKeyStore(keyring, () => hasSealed);

test('what one process sealed the next one opens, and nobody without the key', async () => {
  const keyring = new TestKeyring();
  const first = storeOf(keyring);
  const sealed = await first.seal(SECRET);
  const next = storeOf(keyring);
  expect(await next.open(sealed)).toEqual({ text: SECRET, shouldReEncrypt: false });
  // Sealing the same text again must give different bytes.
  expect(await next.seal(SECRET)).not.toEqual(sealed);

  const other = storeOf(new TestKeyring());
  await expect(other.open(sealed)).rejects.toThrow();
  // Changes one bit at a time: in the tag, whose five characters take places 0 to 4, in the first
  // byte after it, and in the last byte.
  for (const place of [0, 5, sealed.length - 1]) {
    const changed = sealed.with(place, (sealed[place] ?? 0) ^ 1);
    await expect(next.open(changed)).rejects.toThrow();
  }
});

test('two first starts at the same moment end up with the same key', async () => {
  const keyring = new TestKeyring();
  const [one, other] = [storeOf(keyring), storeOf(keyring)];
  // Both calls start before either is awaited, so both can find the keyring empty.
  const [sealed] = await Promise.all([one.seal(SECRET), other.seal(SECRET)]);
  expect((await storeOf(keyring).open(sealed)).text).toBe(SECRET);
});

test('a locked keyring that shows no key gets no new one where something is sealed', async () => {
  const keyring = new TestKeyring();
  const sealed = await storeOf(keyring).seal(SECRET);
  keyring.isLocked = true;
  const store = storeOf(keyring, true);
  // The backend is read after the check has finished, so it shows the outcome of that attempt.
  expect([await store.isAvailable(), store.linuxBackend]).toEqual([false, 'basic_text']);
  await expect(store.seal(SECRET)).rejects.toThrow('does not show the key');
  // The same store must recover once the keyring is open, so its earlier failure must not stick.
  keyring.isLocked = false;
  expect(await store.open(sealed)).toMatchObject({ text: SECRET });
  expect(await storeOf(new TestKeyring(), true).isAvailable()).toBe(false);

  // Another machine of the same user may share the keyring and have nothing sealed yet.
  keyring.isLocked = true;
  // Storing unlocks this keyring but keeps its old secret, so the new store must end up with the
  // key that sealed the text.
  expect(await storeOf(keyring).open(sealed)).toMatchObject({ text: SECRET });
});

test('is unavailable while the keyring is missing, and leaves a key that it cannot use alone', async () => {
  const keyring = new TestKeyring();
  const store = storeOf(keyring);
  keyring.isMissing = true;
  expect([await store.isAvailable(), store.linuxBackend]).toEqual([false, 'basic_text']);
  await expect(store.seal(SECRET)).rejects.toThrow('no keyring');
  keyring.isMissing = false;
  expect([await store.isAvailable(), store.linuxBackend]).toEqual([true, 'gnome_libsecret']);

  const damaged = new TestKeyring();
  // Five bytes are no usable key, yet they must not be overwritten.
  damaged.secret = new Uint8Array(5);
  expect(await storeOf(damaged).isAvailable()).toBe(false);
  expect(damaged.secret).toEqual(new Uint8Array(5));
});

/**
 * If the program is not installed, `spawnSync` does not throw but gives a null status, and the
 * test is skipped.
 */
const hasKeyring = spawnSync('gnome-keyring-daemon', ['--version']).status === 0;

test.skipIf(!hasKeyring)('keeps the key in the real keyring of a desktop session', () => {
  const home = mkdtempSync(join(tmpdir(), 'keyring-'));
  const store = `
    const { KeyringKeyStore } = await import('${import.meta.dirname}/keyringKeyStore.ts');
    const { systemKeyring } = await import('${import.meta.dirname}/systemKeyring.ts');
    const store = new KeyringKeyStore(systemKeyring('Key store test'), () => false);`;
  const seal = `${store} console.log(Buffer.from(await store.seal('kept')).toString('hex'))`;
  const open = `${store} console.log((await store.open(Buffer.from(process.argv[1], 'hex'))).text)`;
  // In the shell, `$0` is Node, `$1` the sealing code and `$2` the opening code. The inner command
  // runs first, and its hexadecimal output becomes `process.argv[1]` of the outer one. The two
  // processes thus share the key only through the keyring.
  const script = `
    printf password | gnome-keyring-daemon --unlock --components=secrets > /dev/null
    "$0" --input-type=module --eval "$2" "$("$0" --input-type=module --eval "$1")"`;
  // A session bus of its own and a temporary home keep this keyring apart from the user's.
  const answer = execFileSync(
    'dbus-run-session',
    ['--', 'sh', '-c', script, process.execPath, seal, open],
    {
      env: { ...process.env, HOME: home, XDG_DATA_HOME: home, XDG_RUNTIME_DIR: home },
      encoding: 'utf8',
      stdio: 'pipe',
    },
  );
  expect(answer).toBe('kept\n');
  rmSync(home, { recursive: true });
});
