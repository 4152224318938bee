import { z } from 'zod';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import { request } from '../channelTable.ts';

export const MAX_DELETED_CONFIG_BACKUPS = 200;

/** Copies of AI applications' settings, as they were before the program wrote into them. */
export const configBackupChannels = {
  listConnectorConfigBackups: request('desktop:library:list-connector-config-backups').answers<
    readonly ConnectorConfigBackupSummary[]
  >(),
  deleteConnectorConfigBackups: request(
    'desktop:library:delete-connector-config-backups',
    z.strictObject({
      ids: z.array(z.string().min(1).max(240)).max(MAX_DELETED_CONFIG_BACKUPS),
      confirmation: z.literal('REMOVE LOCAL MCP CONFIGURATION BACKUPS'),
    }),
  ).answers<DeletedConfigBackups | Refusal>(refuse('invalid_input')),
};

export interface ConnectorConfigBackupSummary {
  readonly id: string;
  /** The AI application whose settings were copied. */
  readonly clientKind: string;
  /** When the copy was made, as its file name says. */
  readonly timestampLabel: string;
  readonly sizeBytes: number;
  /** The kind of folder in which the copy is. Pages do not receive its path. */
  readonly pathCategory: 'app-data-mcp-client-backups';
}

interface DeletionCounts {
  readonly removed: number;
  readonly failed: number;
}

export interface DeletedConfigBackups extends DeletionCounts {
  readonly ok: true;
  readonly byClientKind: readonly (DeletionCounts & { readonly clientKind: string })[];
}
