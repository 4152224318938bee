/*
 * Wraps the library's client list in an answer, so that callers can check `ok` instead of catching
 * errors.
 */
import type { Answer } from '#archive-parser/records/answers.ts';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { clientLibrary } from '../../library/clientLibrary.ts';
import { inOrderOfNames } from '../../library/inOrderOfNames.ts';

/** Lists the clients by name. A failed call becomes a refusal. */
export async function listScanClients(): Promise<Answer<readonly LibraryClient[]>> {
  try {
    // Awaited inside the `try`, so that a rejected call, like an error while sorting, reaches the
    // `catch`.
    return answer(inOrderOfNames(await clientLibrary().listClients()));
  } catch {
    return refuse('storage_error');
  }
}
