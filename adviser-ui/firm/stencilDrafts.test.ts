/*
 * Checks which mistake in a draft is named first, and how moving a prompt changes the order of a
 * list.
 */
import { expect, test } from 'vitest';
import { firstStencilProblem, movePrompt, newPrompt, newStencilDraft } from './stencilDrafts.ts';

const prompts = ['a', 'b', 'c'].map((editorKey) => ({ ...newPrompt(), editorKey, label: 'Why?' }));

test.each([
  [{ name: ' ' }, 'Every stencil needs a name.'],
  [{ persona: '' }, 'Every stencil needs a persona.'],
  [{ prompts: [] }, 'Retiree: add at least one discovery prompt.'],
  [{ prompts: [...prompts, newPrompt()] }, 'Retiree: every prompt needs a question label.'],
  [{}, null],
])('a stencil with %o', (changes, problem) => {
  const draft = { ...newStencilDraft(), name: 'Retiree', persona: 'Retiree', prompts, ...changes };
  expect(firstStencilProblem(draft)).toBe(problem);
});

// Moving c by -1 takes it from place 2 and puts it in at place 1, which gives acb. A move past
// either end, or of an unknown key, keeps the order.
test.each([
  ['a', 1, 'bac'],
  ['c', -1, 'acb'],
  ['a', -1, 'abc'],
  ['c', 1, 'abc'],
  ['gone', 1, 'abc'],
])('%s moved by %i gives %s', (editorKey, delta, order) => {
  const moved = movePrompt(prompts, editorKey, delta);
  expect(moved.map((prompt) => prompt.editorKey).join('')).toBe(order);
});
