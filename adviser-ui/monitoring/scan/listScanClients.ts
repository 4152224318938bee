import type { Answer } from '#archive-parser/records/answers.ts';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { clientLibrary } from '../../library/clientLibrary.ts';
import { inOrderOfNames } from '../../library/inOrderOfNames.ts';

/** By name. Their list fails where others are refused. */
export async function listScanClients(): Promise<Answer<readonly LibraryClient[]>> {
  try {
    return answer(inOrderOfNames(await clientLibrary().listClients()));
  } catch {
    return refuse('storage_error');
  }
}
