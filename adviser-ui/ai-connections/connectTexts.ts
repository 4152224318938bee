import type { ConfigPreview, ConfigWritten } from '#window-bridge/aiConnectionsApi.ts';
import { STATE_CORRUPT } from './connectionTexts.ts';

/** An app to connect, or a connection to repair with a new credential. */
export interface ConnectTarget {
  readonly kind: 'connect' | 'repair';
  /** The id of the app, or of the connection if `kind` is `repair`. */
  readonly id: string;
  readonly title: string;
  readonly restartHint?: string;
}

/** Says how connecting changes the app's settings file. */
export function previewText(action: Extract<ConfigPreview, { ok: true }>['action']): string {
  if (action === 'create') {
    return 'The app has no settings file yet. Corvanta makes one, with these lines.';
  }
  const what =
    action === 'replace-entry' ? 'writes the marked lines anew in' : 'adds the marked lines to';
  return `Corvanta ${what} the app’s own settings file. Nothing else in it changes, and a copy of the file as it was is kept.`;
}

/** Says why nothing was connected and, if there is a remedy, what to do about it. */
export function connectRefusalText(reason: string, app: string): string {
  switch (reason) {
    case 'not-json':
    case 'root-not-object':
    case 'mcpservers-duplicated':
    case 'mcpservers-not-object':
    case 'entry-duplicated':
      return 'Corvanta cannot change this file without losing something in it. Add the entry by hand.';
    case 'empty':
      return `This file is empty. Start ${app} once, then try again.`;
    case 'changed-underneath':
      return `${app} has changed its settings meanwhile. Look at them again.`;
    case 'parent-missing':
    case 'no-path':
      return `${app} was not found. Start it once, then try again.`;
    case 'entry-exists':
      return `${app} already has a connection, perhaps one that was set up by hand. Disconnect that one first.`;
    case 'connection-missing':
      return `This connection is gone. Connect ${app} anew.`;
    case 'state-corrupt':
      return STATE_CORRUPT;
    default:
      return `The settings of ${app} could not be read or written. Nothing was connected.`;
  }
}

export function connectedText(
  { kind, title, restartHint = 'Restart it to pick up the change.' }: ConnectTarget,
  { status }: Extract<ConfigWritten, { ok: true }>,
): string {
  const done = kind === 'connect' ? 'Connected' : 'Reconnected';
  const note =
    status === 'written-divergent'
      ? ' Note: this app keeps a second config copy that may still need manual setup.'
      : '';
  return `${done} ${title}. ${restartHint}${note}`;
}
