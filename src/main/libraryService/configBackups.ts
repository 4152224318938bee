import { configBackupChannels } from '#window-bridge/library/configBackupsApi.ts';
import {
  deleteConnectorConfigBackups,
  listConnectorConfigBackups,
} from '../aiConnections/configBackups.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import { sharedPaths } from '../processes/sharedPaths.ts';
import type { WholeLibraryContext } from './wholeLibrary.ts';

/** They lie beside the library, so that it need not be open. */
export function registerConfigBackupHandlers({ messages, library }: WholeLibraryContext): void {
  const root = sharedPaths(library.userDataFolder).clientBackups;
  handleTrusted(messages, configBackupChannels, {
    listConnectorConfigBackups: () => listConnectorConfigBackups(root),
    deleteConnectorConfigBackups: (_sender, { ids }) => deleteConnectorConfigBackups(root, ids),
  });
}
