/*
 * Turns the fields of a submitted form into the next page of a folder browser, or into the chosen
 * path. Nothing is remembered between turns: the current folder travels in the fields, as a
 * button's value or a hidden input. Each page has two forms without visible controls, `go` to open
 * a folder and `take` to pick a file, and the buttons in the list name the one they submit.
 * Without fields, the first page shows the question's own folder.
 */
import { mkdirSync, readdirSync, type Stats, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import type { Conversation, Turn } from './dialogWindow.ts';
import { type FileQuestion, isListed, personalFolders } from './fileQuestion.ts';
import { type Html, html } from './html.ts';

/** Lets the user browse through folders. The answer is the full path of the choice. */
export function fileConversation(question: FileQuestion): Conversation<string> {
  return {
    title: question.title,
    size: { width: 720, height: 640 },
    next: (given) => nextTurn(question, given),
  };
}

function nextTurn(question: FileQuestion, given: URLSearchParams): Turn<string> {
  const folder = given.get('folder') ?? question.folder;
  const name = given.get('name') ?? '';
  // The button that sends `take` carries no value, so only the presence of the field counts. This
  // must come before the test for a blank name, because that form sends no name.
  if (given.has('take')) return { answer: folder };
  if (name.trim() === '') {
    return { page: folderPage(question, folder, given.get('proposed') ?? question.name) };
  }
  // The name comes from a row of the list and is not trimmed, because a file's real name may begin
  // with a space.
  if (question.choose === 'file') return { answer: join(folder, name) };
  // A typed name may be a path: `../Mine` in `/a/b` gives `/a/Mine`, and an absolute path replaces
  // the folder.
  const path = resolve(folder, name.trim());
  if (question.choose === 'folder') return { page: newFolderPage(question, folder, path) };
  // A folder cannot be the answer for a new file, so it is opened. An existing file is answered
  // like a free name, and `SystemDialogs` then asks about replacing it.
  if (isFolder(path)) return { page: folderPage(question, path, question.name) };
  return { answer: path };
}

function folderPage(
  question: FileQuestion,
  folder: string,
  proposed: string,
  problem?: string,
): Html {
  const rows = readFolder(question, folder);
  // Null rows mean an unreadable folder and an empty array means no choices. Both show this text
  // instead of a list.
  const emptiness = rows ? 'There is nothing to choose here.' : 'This folder cannot be opened.';
  return html`<form id="go"></form>
<form id="take">${hidden('folder', folder)}</form>
<main class="files">
  <nav>${personalFolders().map((place) => folderButton(place, place === folder))}</nav>
  <section>
    <header>
      <small>${ancestors(folder).map((place) => html`${folderButton(place)} / `)}</small>
      <h1>${nameOf(folder)}</h1>
    </header>
    ${rows?.length ? html`<ul>${rows}</ul>` : html`<p class="empty">${emptiness}</p>`}
    ${question.choose === 'folder' ? newFolderForm(folder) : ''}
    ${problem ? html`<p role="alert">${problem}</p>` : ''}
  </section>
  <footer>${CONTROLS[question.choose](folder, proposed)}</footer>
</main>`;
}

/** The controls below the list, for each kind of choice. */
const CONTROLS: Record<FileQuestion['choose'], (folder: string, proposed: string) => Html> = {
  file: () => CANCEL,
  'new file': (folder, proposed) => html`<form class="wide">
    ${hidden('folder', folder)}
    <label>Name <input name="name" value="${proposed}" required autofocus /></label>
    <button class="main">Save</button>
  </form>
  ${CANCEL}`,
  folder: (folder) => html`<form>
    ${hidden('folder', folder)}
    <button name="take" class="main" autofocus>Choose this folder</button>
  </form>
  ${CANCEL}`,
};

/**
 * It has a form of its own, so that an empty required field in the form beside it cannot block the
 * button.
 */
const CANCEL = html`<form><button name="cancel">Cancel</button></form>`;

function newFolderForm(folder: string): Html {
  return html`<form class="wide">
    ${hidden('folder', folder)}
    <label>New folder <input name="name" required /></label>
    <button>Create</button>
  </form>`;
}

function newFolderPage(question: FileQuestion, parent: string, folder: string): Html {
  try {
    // A folder that exists already is simply opened. Otherwise only the last part of the path is
    // made, so a missing parent leads to the message below.
    if (!isFolder(folder)) mkdirSync(folder);
    return folderPage(question, folder, '');
  } catch {
    return folderPage(question, parent, '', `“${basename(folder)}” cannot be created here.`);
  }
}

/**
 * Returns rows for the folders, then for the files that may be chosen. Names that begin with a dot
 * are left out. Null if the folder cannot be read.
 */
function readFolder(question: FileQuestion, folder: string): Html[] | null {
  let names: string[];
  try {
    names = readdirSync(folder).filter((name) => !name.startsWith('.'));
  } catch {
    return null;
  }
  // Numbers within names compare by value, so `Plan 9` comes before `Plan 10`.
  const entries = names
    .sort((one, other) => one.localeCompare(other, undefined, { numeric: true }))
    .map((name) => ({ path: join(folder, name), state: stateOf(join(folder, name)) }));
  // An entry whose state cannot be read, such as a link to nothing, has a null state and drops out
  // of both lists.
  const folders = entries.filter(({ state }) => state?.isDirectory());
  const files = entries.filter(
    ({ path, state }) => state?.isFile() && isListed(path, question.filters),
  );
  return [
    ...folders.map(({ path }) => row('go', 'folder', path, path, 'Folder')),
    ...(question.choose === 'folder' ? [] : files).map(({ path, state }) => {
      // With `name`, a click answers at once. With `proposed`, it only redraws the page with that
      // name in the input, where the user can still edit it before saving.
      const choice = question.choose === 'file' ? 'name' : 'proposed';
      const changed = state?.mtime.toLocaleDateString(undefined, { dateStyle: 'medium' }) ?? '';
      return row('take', choice, basename(path), path, changed);
    }),
  ];
}

/**
 * A row of the list. It is a button, because the browser would show the address of a link to anyone
 * who points at it.
 */
function row(form: 'go' | 'take', name: string, value: string, path: string, note: string): Html {
  return html`<li><button form="${form}" name="${name}" value="${value}">
    <span>${basename(path)}</span><small>${note}</small>
  </button></li>`;
}

/**
 * Lists the folders above this one from the root down: `/a/b/c` gives `/`, `/a` and `/a/b`. The
 * root is its own parent, which ends the recursion.
 */
function ancestors(folder: string): string[] {
  const parent = dirname(folder);
  return parent === folder ? [] : [...ancestors(parent), parent];
}

function folderButton(folder: string, isCurrent = false): Html {
  // The attribute must be `Html`, because the quotes of a plain string would be escaped.
  const current = isCurrent ? html` aria-current="page"` : '';
  return html`<button form="go" name="folder" value="${folder}"${current}>${nameOf(folder)}</button>`;
}

function nameOf(folder: string): string {
  if (folder === homedir()) return 'Home';
  return basename(folder) || 'Computer';
}

function hidden(name: string, value: string): Html {
  return html`<input type="hidden" name="${name}" value="${value}" />`;
}

function isFolder(path: string): boolean {
  return stateOf(path)?.isDirectory() ?? false;
}

function stateOf(path: string): Stats | null {
  try {
    return statSync(path);
  } catch {
    return null;
  }
}
