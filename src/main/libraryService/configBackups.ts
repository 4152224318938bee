import { configBackupChannels } from '#window-bridge/library/configBackupsApi.ts';
import {
  deleteConnectorConfigBackups,
  listConnectorConfigBackups,
} from '../aiConnections/configBackups.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import type { WholeLibraryContext } from './wholeLibrary.ts';

/**
 * The copies of AI applications' settings are files beside the library, so the library need not be
 * open.
 */
export function registerConfigBackupHandlers({ messages, library }: WholeLibraryContext): void {
  const root = sharedPaths(library.userDataFolder).clientBackups;
  handleTrusted(messages, configBackupChannels, {
    listConnectorConfigBackups: () => listConnectorConfigBackups(root),
    deleteConnectorConfigBackups: (_sender, { ids }) => deleteConnectorConfigBackups(root, ids),
  });
}
