import type { Dialogs } from '../dialogs/plannerDialogs.tsx';
import {
  type ExampleOpening,
  openExampleExisting,
  openExampleFresh,
  prepareExampleOpen,
} from './demoRecords.ts';
import type { ExampleEntry } from './exampleEntry.ts';
import { EXAMPLE_LOAD_FRESH_DESC, EXAMPLE_OPEN_EXISTING_DESC } from './exampleTexts.ts';

/**
 * Opens an example. If it has a record already, asks the user which copy to open, and returns null
 * if they cancel.
 */
export async function openExample(
  { id, title }: ExampleEntry,
  choice: Dialogs['choice'],
): Promise<ExampleOpening | null> {
  const opening = await prepareExampleOpen(id);
  if (!opening.ok || !opening.needsChoice) return opening;
  const version = await choice({
    title: 'Open example',
    body: `"${title}" was opened before. Which version would you like?`,
    choices: [
      { value: 'existing', label: 'Open my version', description: EXAMPLE_OPEN_EXISTING_DESC },
      { value: 'fresh', label: 'Load a fresh copy', description: EXAMPLE_LOAD_FRESH_DESC },
    ],
  });
  if (version === null) return null;
  return version === 'fresh' ? openExampleFresh(id) : openExampleExisting(id);
}
