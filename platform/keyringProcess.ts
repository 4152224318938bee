import { AsyncEntry } from '@napi-rs/keyring';

/**
 * Asks for the secret in the keyring. If `secret` is given and the keyring holds none yet, `secret`
 * is stored first.
 */
export interface KeyringQuestion {
  readonly program: string;
  readonly secret?: Uint8Array<ArrayBuffer>;
}

export type KeyringAnswer =
  { readonly secret: Uint8Array<ArrayBuffer> | null } | { readonly error: string };

/** How long a request is repeated while the user looks for the keyring's password. */
const PATIENCE_MS = 3 * 60_000;

process.once('message', async (question) => {
  const answer = await answerTo(question as KeyringQuestion).catch(
    ({ message }: Error): KeyringAnswer => ({ error: message }),
  );
  process.send?.(answer);
});
// The process that asked has its answer or has ended. This process must be killed, because an open
// password prompt would keep it from ending in any other way.
process.once('disconnect', () => process.kill(process.pid, 'SIGKILL'));

async function answerTo({ program, secret }: KeyringQuestion): Promise<KeyringAnswer> {
  const key = entryOf(program, 'Key of sealed texts');
  if (secret) {
    // Some locked keyrings return nothing when read, and can only be opened by storing something.
    const first = entryOf(program, 'Opens a locked keyring');
    await whileUnanswered(() => first.setSecret(new Uint8Array(1)));
  }
  const stored = await whileUnanswered(() => key.getSecret());
  if (stored) return { secret: Uint8Array.from(stored) };
  if (secret) await key.setSecret(secret);
  return { secret: secret ?? null };
}

function entryOf(program: string, name: string): AsyncEntry {
  // On Linux without a keyring, the package would otherwise store the secret in memory that is lost
  // at the next restart.
  return new AsyncEntry(program, name, { linux: { store: 'secret-service' } });
}

/**
 * Repeats a request that timed out, for up to `PATIENCE_MS`, because KeePassXC lets requests time
 * out while it asks for its password. Other keyrings answer only once they have the password.
 */
async function whileUnanswered<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const end = Date.now() + PATIENCE_MS;
  for (;;) {
    try {
      return await ask();
    } catch (error) {
      const isUnanswered = String(error).includes('Did not receive a reply');
      if (!isUnanswered || Date.now() > end) throw error;
    }
  }
}
