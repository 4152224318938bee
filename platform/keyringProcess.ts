import { AsyncEntry } from '@napi-rs/keyring';

/** With a secret, it is stored where there is none yet. The answer is the one that is there. */
export interface KeyringQuestion {
  readonly program: string;
  readonly secret?: Uint8Array<ArrayBuffer>;
}

export type KeyringAnswer =
  { readonly secret: Uint8Array<ArrayBuffer> | null } | { readonly error: string };

/** As long as somebody may look for a password. */
const PATIENCE_MS = 3 * 60_000;

process.once('message', async (question) => {
  const answer = await answerTo(question as KeyringQuestion).catch(
    ({ message }: Error): KeyringAnswer => ({ error: message }),
  );
  process.send?.(answer);
});
// Whoever asked has the answer or has ended. An open question would hold back any other end.
process.once('disconnect', () => process.kill(process.pid, 'SIGKILL'));

async function answerTo({ program, secret }: KeyringQuestion): Promise<KeyringAnswer> {
  const key = entryOf(program, 'Key of sealed texts');
  if (secret) {
    // Some locked keyrings show nothing, and open only for whoever stores something.
    const first = entryOf(program, 'Opens a locked keyring');
    await whileUnanswered(() => first.setSecret(new Uint8Array(1)));
  }
  const stored = await whileUnanswered(() => key.getSecret());
  if (stored) return { secret: Uint8Array.from(stored) };
  if (secret) await key.setSecret(secret);
  return { secret: secret ?? null };
}

function entryOf(program: string, name: string): AsyncEntry {
  // Otherwise Linux without a keyring would fall back to memory that is lost with the next start.
  return new AsyncEntry(program, name, { linux: { store: 'secret-service' } });
}

/** KeePassXC lets a question time out while it asks for its password. Others wait with the answer. */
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
