import { AsyncEntry } from '@napi-rs/keyring';

/** Without a secret it asks for the stored one, else it stores this one. */
export interface KeyringQuestion {
  readonly program: string;
  readonly secret?: Uint8Array<ArrayBuffer>;
}

export type KeyringAnswer =
  { readonly secret: Uint8Array<ArrayBuffer> | null } | { readonly error: string };

process.once('message', async (question) => {
  const answer = await answerTo(question as KeyringQuestion).catch(
    ({ message }: Error): KeyringAnswer => ({ error: message }),
  );
  process.send?.(answer);
});
// Whoever asked has the answer or has ended. An open question would hold back any other end.
process.once('disconnect', () => process.kill(process.pid, 'SIGKILL'));

async function answerTo({ program, secret }: KeyringQuestion): Promise<KeyringAnswer> {
  // Otherwise Linux without a keyring would fall back to memory that is lost with the next start.
  const options = { linux: { store: 'secret-service' } } as const;
  const entry = new AsyncEntry(program, 'Key of sealed texts', options);
  if (secret) await entry.setSecret(secret);
  const stored = secret ?? (await entry.getSecret());
  return { secret: stored ? Uint8Array.from(stored) : null };
}
