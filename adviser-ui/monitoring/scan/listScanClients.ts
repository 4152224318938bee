import type { Answer } from '#archive-parser/records/answers.ts';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { LibraryClient } from '#archive-parser/records/clientRules.ts';
import { clientLibrary } from '../../library/clientLibrary.ts';

/** By name. Their list fails where others are refused. */
export async function listScanClients(): Promise<Answer<readonly LibraryClient[]>> {
  try {
    const clients = await clientLibrary().listClients();
    return answer(clients.toSorted((a, b) => BY_NAME.compare(a.name, b.name)));
  } catch {
    return refuse('storage_error');
  }
}

const BY_NAME = new Intl.Collator(undefined, { numeric: true });
