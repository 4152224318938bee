import { type ReactNode, useEffect, useState } from 'react';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { CardActions } from '#planner-ui/kit/Card.tsx';
import { DataTable } from '#planner-ui/kit/DataTable.tsx';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import {
  type ConnectorConfigBackupSummary,
  MAX_DELETED_CONFIG_BACKUPS,
} from '#window-bridge/library/configBackupsApi.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { formatSize } from './backupTexts.ts';

interface ConfigBackupsProps {
  readonly tell: (notice: ReactNode) => void;
}

/**
 * Lists the copies of AI apps' settings that were made before the program changed them. Such copies
 * exist only if the user has connected an AI app.
 */
export function ConfigBackups({ tell }: ConfigBackupsProps) {
  const { confirm, dialogs } = useDialogs();
  const [copies, setCopies] = useState<readonly ConnectorConfigBackupSummary[]>([]);
  useEffect(() => {
    clientLibrary()
      .listConnectorConfigBackups()
      .then(setCopies, () => {
        // If the copies cannot be read, none are listed. The next visit to the page tries again.
      });
  }, []);

  async function removeAll(): Promise<void> {
    const isSure = await confirm({
      title: 'Remove the copies of AI apps’ settings?',
      body: 'The settings themselves stay as they are. What they were before cannot be looked up any more.',
      confirmLabel: 'Remove copies',
      danger: true,
    });
    if (!isSure) return;
    const ids = copies.slice(0, MAX_DELETED_CONFIG_BACKUPS).map(({ id }) => id);
    const confirmation = 'REMOVE LOCAL MCP CONFIGURATION BACKUPS';
    const library = clientLibrary();
    const removed = await library
      .deleteConnectorConfigBackups({ ids, confirmation })
      .catch(() => null);
    if (removed === null) return tell('Could not remove MCP configuration backups.');
    if (!removed.ok) return tell(`Could not remove MCP configuration backups (${removed.reason}).`);
    tell(
      removed.failed > 0
        ? `Removed ${removed.removed} MCP configuration backup(s); ${removed.failed} could not be removed.`
        : `Removed ${removed.removed} MCP configuration backup(s). Copies outside this folder remain your responsibility.`,
    );
    setCopies(await library.listConnectorConfigBackups());
  }

  if (copies.length === 0) return null;
  return (
    <Fold title={`Copies of AI apps’ settings (${copies.length})`}>
      <p>Made before Corvanta wrote into them. They may hold passwords that such an app uses.</p>
      <DataTable
        label="Copies of AI apps’ settings"
        rows={copies}
        rowKey={({ id }) => id}
        columns={[
          { title: 'App', isText: true, cell: ({ clientKind }) => appName(clientKind) },
          { title: 'Saved', isText: true, cell: savedText },
          { title: 'Size', cell: ({ sizeBytes }) => formatSize(sizeBytes) },
        ]}
      />
      <CardActions>
        <Button small onClick={removeAll}>
          Remove all…
        </Button>
      </CardActions>
      {dialogs}
    </Fold>
  );
}

/** Turns "claude-desktop" into "Claude Desktop". */
const appName = (clientKind: string): string =>
  clientKind.replaceAll('-', ' ').replaceAll(/\b[a-z]/g, (letter) => letter.toUpperCase());

/** The label comes from a file name, where hyphens replace the colons and the dot of the time. */
const savedText = ({ timestampLabel }: ConnectorConfigBackupSummary): string =>
  formatUpdated(timestampLabel.replace(/T(\d\d)-(\d\d)-(\d\d)-/, 'T$1:$2:$3.'));
