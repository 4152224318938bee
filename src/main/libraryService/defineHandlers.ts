import { refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { MessageSender, Messages } from '#platform/messages.ts';
import type { Dialogs } from '#platform/system.ts';
import type { Handlers, Operations } from '#window-bridge/channelTable.ts';
import type { LibraryMethod } from '#window-bridge/library/libraryMethod.ts';
import type { Advisers } from '../advisers/advisers.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import type { CrashEventCode } from '../log/eventPolicies.ts';
import { isStoreWriteExcluded } from '../waiting/writeExclusion.ts';

/** The context of all handlers of the library service. */
export interface HandlerContext {
  readonly messages: Messages;
  readonly library: Pick<
    LiveLibrary,
    'store' | 'writeExclusion' | 'backups' | 'log' | 'integrations'
  >;
  readonly advisers: Pick<Advisers, 'actingAdviser'>;
  /** Resolves once the library is open, or is known to stay closed. */
  readonly whenStarted: Promise<void>;
}

/** The context of handlers that also show file dialogs or record the program's version. */
export interface DesktopHandlerContext extends HandlerContext {
  readonly dialogs: Dialogs;
  readonly appVersion: string;
}

interface FamilyOptions {
  /** Logged when a method fails. */
  readonly failureCode: CrashEventCode;
  /** If true, changes are refused while no adviser is known who could sign them. */
  readonly isSigned?: boolean;
}

/** The adviser who is working at the computer. */
interface Caller {
  readonly adviser: AdvisorIdentity | null;
  /** The adviser's e-mail address, which client records name as the actor. */
  readonly account: string | null;
}

type Methods = Readonly<Record<string, LibraryMethod>>;

/**
 * Registers the handlers for the methods of one family. `operationsFor` runs for each call and
 * returns the functions that answer the methods. If the store has most of them, it can return
 * `{ ...store, … }` with the others.
 */
export function defineHandlers<Table extends Methods>(
  context: HandlerContext,
  table: Table,
  options: FamilyOptions,
  operationsFor: (store: LibraryStore, caller: Caller) => Operations<Table>,
): void {
  const handlers = Object.entries(table).map(([name, method]) => {
    const handler = (_sender: MessageSender, ...values: readonly unknown[]) =>
      answerCall(context, method, options, (store, caller) => {
        const operation = operationsFor(store, caller)[name as keyof Operations<Table>];
        return (operation as Operation)(...values);
      });
    return [name, handler];
  });
  handleTrusted(
    context.messages,
    table,
    Object.fromEntries(handlers) as Handlers<Table, MessageSender>,
  );
}

type Operation = (...values: readonly unknown[]) => unknown;

async function answerCall(
  { library, advisers, whenStarted }: HandlerContext,
  { kind, refuses }: LibraryMethod,
  { failureCode, isSigned }: FamilyOptions,
  run: (store: LibraryStore, caller: Caller) => unknown,
): Promise<unknown> {
  await whenStarted;
  const adviser = advisers.actingAdviser();
  if (kind === 'write') {
    if (isSigned && !adviser) return refuse('invalid_input');
    if (library.writeExclusion.isHeld()) return refuse('library_busy_restore');
  }
  const { store } = library;
  if (!store) {
    if (refuses) return refuse('storage_error');
    throw new LibraryNotOpenError();
  }
  try {
    const result = await run(store, { adviser, account: adviser?.email ?? null });
    if (kind === 'write' && isDone(result)) library.backups?.noteWrite();
    return result;
  } catch (error) {
    if (refuses && isStoreWriteExcluded(error)) return refuse('library_busy_restore');
    library.log(failureCode, error);
    if (refuses) return refuse('storage_error');
    throw error;
  }
}

export class LibraryNotOpenError extends Error {
  override readonly name = 'LibraryNotOpenError';

  constructor() {
    super('no client library is open');
  }
}

function isDone(result: unknown): boolean {
  return typeof result === 'object' && result !== null && 'ok' in result && result.ok === true;
}
