import type { MouseEvent } from 'react';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { MAX_CLIENT_NAME_CHARS } from '#archive-parser/records/recordLimits.ts';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { KeptText } from '#planner-ui/form/KeptText.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { ClientConnections } from '../integrations/ClientConnections.tsx';
import styles from './ClientDetails.module.css';
import { clientLibrary } from './clientLibrary.ts';
import { tagsIn } from './librarySearch.ts';
import type { LibraryLists } from './useLibraryLists.ts';

interface ClientDetailsProps {
  readonly desktop: Pick<DesktopApi, 'integrations'> | null;
  readonly client: LibraryClient;
  readonly lists: LibraryLists;
  readonly tell: (notice: string) => void;
}

/**
 * Edits the notes and tags of a client, renames and archives clients, and brings archived ones
 * back.
 */
export function ClientDetails({ desktop, client, lists, tell }: ClientDetailsProps) {
  const { prompt, dialogs } = useDialogs();
  const library = clientLibrary();

  const save = async (details: Parameters<typeof library.updateClient>[1]) => {
    const saved = await library.updateClient(client.id, details);
    if (!saved.ok) tell(`Could not save client details (${saved.reason}).`);
    await lists.readClients();
  };
  const rename = async () => {
    const name = await prompt({
      title: 'Rename client',
      label: 'Name',
      defaultValue: client.name,
      maxLength: MAX_CLIENT_NAME_CHARS,
      confirmLabel: 'Rename',
    });
    if (name?.trim() && name.trim() !== client.name) await save({ name });
  };
  const archiveOrRestore = async ({ detail, currentTarget }: MouseEvent<HTMLElement>) => {
    // By the second click of a double click, another client may be open already.
    if (detail > 1) return;
    const list = currentTarget.closest('main')?.querySelector<HTMLElement>('[role="listbox"]');
    const changed = await (client.archived
      ? library.unarchiveClient(client.id)
      : library.archiveClient(client.id));
    if (!changed.ok) return tell(`Could not update client (${changed.reason}).`);
    const goesOutOfSight = changed.value.archived && !lists.showsArchived;
    if (goesOutOfSight) {
      lists.openClient(null);
      tell(`${client.name} is archived.`);
    }
    await lists.readClients();
    // The pressed button has disappeared with the client, so the list gets the focus.
    if (goesOutOfSight) list?.focus();
  };

  return (
    <aside className={styles['details']} aria-label="Notes and tags">
      {client.corrupted ? (
        <p>
          The name, notes and tags of this client cannot be read. Its plans are not touched by that.
        </p>
      ) : (
        <>
          <KeptText label="Notes" value={client.notes} onKeep={(notes) => save({ notes })}>
            {(control) => <textarea {...control} rows={9} />}
          </KeptText>
          <KeptText
            label="Tags"
            value={client.tags.join(', ')}
            onKeep={(text) => save({ tags: tagsIn(text) })}
          >
            {(control) => <input {...control} type="text" autoComplete="off" />}
          </KeptText>
        </>
      )}
      <div className={styles['actions']}>
        {!client.corrupted && (
          <Button kind="quiet" onClick={rename}>
            Rename
          </Button>
        )}
        <Button kind="quiet" onClick={archiveOrRestore}>
          {client.archived ? 'Bring back' : 'Archive'}
        </Button>
      </div>
      {/* The connections come last, because they appear a moment later and would otherwise move the
          buttons. */}
      {desktop && <ClientConnections integrations={desktop.integrations} clientId={client.id} />}
      {dialogs}
    </aside>
  );
}
