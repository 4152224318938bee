/*
 * Registers a small three-method table with `defineHandlers` and asks it questions through a fake
 * desktop and window. `familyOf` starts with no store; a test sets `library.store` and then calls
 * `start`, because each call waits for `whenStarted` before it looks at the store. The cases cover
 * that wait, the two refusals a write can meet, and the way a thrown error reaches the window.
 */
import { expect, test, vi } from 'vitest';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { RequestRow } from '#window-bridge/channelTable.ts';
import { libraryRead, libraryWrite } from '#window-bridge/library/libraryMethod.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { testLibrary } from '../library/testing/testLibrary.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import { FakeWindow } from '../testing/fakeWindow.ts';
import { createStoreWriteExclusion } from '../waiting/writeExclusion.ts';
import { defineHandlers } from './defineHandlers.ts';

const table = {
  count: libraryRead('test:count').gives<number>(),
  look: libraryRead('test:look').answers<string>(),
  sign: libraryWrite('test:sign').answers<string | null>(),
};

function familyOf(operations: Partial<Record<keyof typeof table, () => never>> = {}) {
  const desktop = new FakeDesktop('');
  const started = Promise.withResolvers<void>();
  const writeExclusion = createStoreWriteExclusion();
  const log = vi.fn();
  const library = {
    store: null as LibraryStore | null,
    writeExclusion,
    backups: null,
    integrations: null,
    log,
  };
  // Read through `actingAdviser` at each call, so `actAs` can change the signer after the handlers
  // are registered.
  let acting: AdvisorIdentity | null = null;
  const advisers = { actingAdviser: () => acting };
  defineHandlers(
    { messages: desktop.platform.messages, library, advisers, whenStarted: started.promise },
    table,
    { failureCode: 'library-baselines-failed', isSigned: true },
    (store, { account }) => ({
      count: () => store.listClients().length,
      look: () => answer('seen'),
      sign: () => answer(account),
      ...operations,
    }),
  );
  const window = new FakeWindow({ bounds: {} } as never);
  return {
    library,
    log,
    start: started.resolve,
    actAs: (email: string) => {
      acting = { accountId: '1', displayName: 'Ann', email };
    },
    ask: async (row: RequestRow) => desktop.ask(window, row),
  };
}

test('a question that comes before the library is answered by it', async () => {
  const { library, ask, start } = familyOf();
  // Asked while `store` is still null. The handler reads the store only after `whenStarted`, so it
  // finds the one set below; reading it earlier would reject the call.
  const counted = ask(table.count);
  library.store = testLibrary();
  start();
  expect(await counted).toBe(0);
});

test('a change needs somebody to sign it and no restore beside it, and a look needs neither', async () => {
  const { library, ask, start, actAs } = familyOf();
  library.store = testLibrary();
  start();
  expect(await ask(table.sign)).toEqual(refuse('invalid_input'));
  actAs('ann@firm.example');
  expect(await ask(table.sign)).toEqual(answer('ann@firm.example'));
  // Holds the exclusion as a restore would. Only methods of the kind `write` check it, so `sign`
  // is refused until `release` while `look` still answers.
  const release = await library.writeExclusion.acquire();
  expect(await ask(table.sign)).toEqual(refuse('library_busy_restore'));
  expect(await ask(table.look)).toEqual(answer('seen'));
  release();
  expect(await ask(table.sign)).toEqual(answer('ann@firm.example'));
});

test('a failure is logged, and told as each method tells it', async () => {
  const fault = new Error('disk');
  const fail = () => {
    throw fault;
  };
  const { library, ask, start, log } = familyOf({ count: fail, look: fail });
  library.store = testLibrary();
  start();
  // `count` gives a bare number and has no way to refuse, so the same error object comes through
  // as a rejection. `look` can refuse and turns it into `storage_error`. Both log it first, hence
  // the two entries below.
  await expect(ask(table.count)).rejects.toBe(fault);
  expect(await ask(table.look)).toEqual(refuse('storage_error'));
  expect(log.mock.calls).toEqual([
    ['library-baselines-failed', fault],
    ['library-baselines-failed', fault],
  ]);
});
