import { z } from 'zod';
import { type Answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import { type ApiOf, request } from './channelTable.ts';

const refused = refuse('invalid_input');

/** Who works at this computer. What an adviser approves or records carries this name. */
export const adviserChannels = {
  getState: request('desktop:adviser:get-state').answers<Answer<AdviserState>>(),
  /** Adds an adviser, who acts where nobody did, or changes the one with this account. */
  saveIdentity: request(
    'desktop:adviser:save-identity',
    z.object({
      accountId: z.string().optional(),
      displayName: z.string(),
      email: z.string(),
    }),
  ).answers<Answer<AdviserState>>(refused),
  actAs: request('desktop:adviser:act-as', z.string()).answers<Answer<AdviserState>>(refused),
};

export type AdviserApi = ApiOf<typeof adviserChannels>;

export interface AdviserState {
  /** Null until somebody has entered who they are. */
  readonly acting: AdvisorIdentity | null;
  readonly known: readonly AdvisorIdentity[];
  readonly libraryKind: LibraryKind;
}

/** Only a firm's library keeps a ledger, and is locked for AI applications until it is unlocked. */
export type LibraryKind = 'personal' | 'firm';
