import { z } from 'zod';
import { type Answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import { type ApiOf, request } from './channelTable.ts';

const refused = refuse('invalid_input');

/** The advisers who use this computer. Records of their work name the one who is acting. */
export const adviserChannels = {
  getState: request('desktop:adviser:get-state').answers<Answer<AdviserState>>(),
  /**
   * Adds an adviser, or changes the one with this `accountId`. A new adviser becomes the acting one
   * only if nobody is acting yet.
   */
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

/**
 * Only a firm's library has an audit ledger. AI applications cannot read such a library until the
 * firm consents.
 */
export type LibraryKind = 'personal' | 'firm';
