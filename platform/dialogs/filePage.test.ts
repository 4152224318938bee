/*
 * Plays the browser's part against the file dialog: each call submits form fields to a fresh
 * conversation and gets back markup or an answer. The tests share one temporary folder, filled
 * before the first test and removed after the last. Since no conversation outlives a call, only
 * the question, the fields and the disk decide the result.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { fileConversation } from './filePage.ts';
import type { FileQuestion } from './fileQuestion.ts';

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'files-'));
  mkdirSync(join(folder, 'Clients'));
  // The names cover numbers that must not sort as text, an extension in capitals, markup after a
  // leading space, a wrong extension and a hidden file.
  for (const name of [
    'Plan 10.json',
    'Plan 9.JSON',
    ' <i>Zoë &.json',
    'notes.txt',
    '.hidden.json',
  ]) {
    writeFileSync(join(folder, name), '');
  }
});
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Submits a form of the page. Returns the markup of the next page, or the answer with the chosen
 * path.
 */
function follow(choose: FileQuestion['choose'], given: Record<string, string> = {}) {
  const filters = [{ name: 'Plans', extensions: ['json'] }];
  const question = { choose, title: 'Choose', filters, folder, name: 'New plan' };
  const turn = fileConversation(question).next(new URLSearchParams(given));
  return 'answer' in turn ? turn : turn.page.markup;
}

/** The names in the page's list, in their order. */
const offered = (page: unknown) =>
  [...String(page).matchAll(/<li>.*?<span>(.*?)<\/span>/gs)].map(([, name]) => name);

test('lists folders and the files that may be chosen, as texts and in a person’s order', () => {
  const page = follow('file');
  expect(offered(page)).toEqual([
    'Clients',
    ' &#60;i&#62;Zoë &#38;.json',
    'Plan 9.JSON',
    'Plan 10.json',
  ]);
  // Decodes the button's value as a browser would, `&#60;` to `<`, and submits it: the odd name
  // must survive the round trip, leading space included.
  const [, value = ''] = /value="([^"]*Zo[^"]*)"/.exec(String(page)) ?? [];
  const name = value.replace(/&#(\d+);/g, (_, code) => String.fromCharCode(code));
  expect(follow('file', { folder, name })).toEqual({ answer: join(folder, ' <i>Zoë &.json') });
  expect(offered(follow('folder'))).toEqual(['Clients']);
});

test('a new file takes a typed name, in another folder too', () => {
  expect(follow('new file')).toContain('value="New plan"');
  expect(follow('new file', { name: ' Mine ' })).toEqual({ answer: join(folder, 'Mine') });
  expect(follow('new file', { name: '../Mine' })).toEqual({ answer: join(folder, '../Mine') });
  // The name of an existing folder opens that folder instead of becoming the answer.
  expect(follow('new file', { name: 'Clients' })).toContain('<h1>Clients</h1>');
});

test('a folder is made on the way, or not, and chosen', () => {
  const made = join(folder, 'Clients', '2026');
  expect(follow('folder', { folder: join(folder, 'Clients'), name: '2026' })).toContain(
    '<h1>2026</h1>',
  );
  expect(existsSync(made)).toBe(true);
  expect(follow('folder', { folder: made, take: '' })).toEqual({ answer: made });
  // A file already has this name, so making the folder fails.
  expect(follow('folder', { name: 'notes.txt' })).toContain('“notes.txt” cannot be created here.');
  expect(follow('file', { folder: join(folder, 'gone') })).toContain(
    'This folder cannot be opened.',
  );
});
