import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { type Keyring, KeyringKeyStore } from './keyringKeyStore.ts';

const SECRET = 'Schlüssel „42“\n';

/** A keyring in memory, which can be missing or locked. */
class TestKeyring implements Keyring {
  secret: Uint8Array<ArrayBuffer> | null = null;
  isLocked = false;

  async read() {
    if (this.isLocked) throw new Error('The keyring is locked');
    return this.secret && new Uint8Array(this.secret);
  }
  async write(secret: Uint8Array<ArrayBuffer>) {
    if (this.isLocked) throw new Error('The keyring is locked');
    this.secret = new Uint8Array(secret);
  }
}

test('what one process sealed the next one opens, and nobody without the key', async () => {
  const keyring = new TestKeyring();
  const first = new KeyringKeyStore(keyring);
  const sealed = await first.seal(SECRET);
  const next = new KeyringKeyStore(keyring);
  expect(await next.open(sealed)).toEqual({ text: SECRET, shouldReEncrypt: false });
  expect(await next.seal(SECRET)).not.toEqual(sealed);

  const other = new KeyringKeyStore(new TestKeyring());
  await expect(other.open(sealed)).rejects.toThrow();
  for (const place of [0, 5, sealed.length - 1]) {
    const changed = sealed.with(place, (sealed[place] ?? 0) ^ 1);
    await expect(next.open(changed)).rejects.toThrow();
  }
});

test('two first starts at the same moment end up with the same key', async () => {
  const keyring = new TestKeyring();
  const [one, other] = [new KeyringKeyStore(keyring), new KeyringKeyStore(keyring)];
  const [sealed] = await Promise.all([one.seal(SECRET), other.seal(SECRET)]);
  expect((await new KeyringKeyStore(keyring).open(sealed)).text).toBe(SECRET);
});

test('is unavailable while the keyring is locked, and leaves a key that it cannot use alone', async () => {
  const keyring = new TestKeyring();
  const store = new KeyringKeyStore(keyring);
  keyring.isLocked = true;
  expect([await store.isAvailable(), store.linuxBackend]).toEqual([false, 'basic_text']);
  await expect(store.seal(SECRET)).rejects.toThrow('locked');
  keyring.isLocked = false;
  expect([await store.isAvailable(), store.linuxBackend]).toEqual([true, 'gnome_libsecret']);

  const damaged = new TestKeyring();
  damaged.secret = new Uint8Array(5);
  expect(await new KeyringKeyStore(damaged).isAvailable()).toBe(false);
  expect(damaged.secret).toEqual(new Uint8Array(5));
});

const hasKeyring = spawnSync('gnome-keyring-daemon', ['--version']).status === 0;

test.skipIf(!hasKeyring)('keeps the key in the real keyring of a desktop session', () => {
  const home = mkdtempSync(join(tmpdir(), 'keyring-'));
  const store = `
    const { KeyringKeyStore } = await import('${import.meta.dirname}/keyringKeyStore.ts');
    const { systemKeyring } = await import('${import.meta.dirname}/systemKeyring.ts');
    const store = new KeyringKeyStore(systemKeyring('Key store test'));`;
  const seal = `${store} console.log(Buffer.from(await store.seal('kept')).toString('hex'))`;
  const open = `${store} console.log((await store.open(Buffer.from(process.argv[1], 'hex'))).text)`;
  const script = `
    printf password | gnome-keyring-daemon --unlock --components=secrets > /dev/null
    "$0" --input-type=module --eval "$2" "$("$0" --input-type=module --eval "$1")"`;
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
