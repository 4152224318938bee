import { fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import type { Keyring } from './keyringKeyStore.ts';
import type { KeyringAnswer, KeyringQuestion } from './keyringProcess.ts';

const KEYRING_PROCESS = fileURLToPath(new URL('keyringProcess.ts', import.meta.url));

/**
 * The keyring of the operating system: Secret Service, Keychain or Credential Manager. A locked one
 * asks for its password, and while that question is open no process that uses it can end by itself.
 * So each use has a process of its own.
 */
export function systemKeyring(program: string): Keyring {
  return {
    read: () => ask({ program }),
    keep: async (secret) => {
      await ask({ program, secret });
    },
  };
}

function ask(question: KeyringQuestion): Promise<Uint8Array<ArrayBuffer> | null> {
  return new Promise((resolve, reject) => {
    const helper = fork(KEYRING_PROCESS, {
      execArgv: [],
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      // Otherwise Windows opens a terminal window if this process has none.
      windowsHide: true,
    });
    helper.once('message', (message) => {
      const answer = message as KeyringAnswer;
      if ('error' in answer) reject(new Error(answer.error));
      else resolve(answer.secret);
      helper.disconnect();
    });
    helper.once('error', reject);
    helper.once('exit', () => reject(new Error('The keyring gave no answer')));
    helper.send(question);
  });
}
