import { isPlainRecord, isTextList } from '#engine/foundation/jsonValues.ts';

/** Stands for the name of a client whose record cannot be read. */
export const CORRUPTED_CLIENT_NAME = 'Unreadable client';

/** A household whose plans and papers an adviser keeps. */
export interface LibraryClient extends ClientMeta {
  readonly id: string;
  readonly archived: boolean;
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
  readonly corrupted?: true;
}

export interface ClientMeta {
  readonly name: string;
  readonly notes: string;
  readonly tags: readonly string[];
}

/** Reads the stored data of a client. Missing notes and tags count as empty. */
export function readClientMeta(value: unknown): ClientMeta | null {
  if (!isPlainRecord(value)) return null;
  const { name } = value;
  const notes = value['notes'] ?? '';
  const tags = value['tags'] ?? [];
  if (typeof name !== 'string' || typeof notes !== 'string' || !isTextList(tags)) return null;
  return { name, notes, tags };
}
