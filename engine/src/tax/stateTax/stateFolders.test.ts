import { globSync } from 'node:fs';
import { expect, test } from 'vitest';
import { ALL_STATES } from './records/allStates.ts';
import { stateLawOf } from './stateLaws.ts';
import { STANDING_QUESTIONS } from './worksheet/standingQuestions.ts';
import { STATE_TAX_WORKSHEET_STATES, worksheetQuestions } from './worksheet/stateWorksheets.ts';

const foldersWith = (file: string) =>
  globSync(`states/*/${file}`, { cwd: import.meta.dirname }).length;

test('what stands in a state’s folder is in use', () => {
  const withSteps = ALL_STATES.filter(({ code }) => Object.keys(stateLawOf(code)).length > 0);
  expect(ALL_STATES).toHaveLength(foldersWith('figures.ts'));
  expect(withSteps).toHaveLength(foldersWith('steps.ts'));
  const asking = new Set([...STATE_TAX_WORKSHEET_STATES, ...STANDING_QUESTIONS.keys()]);
  expect([...asking]).toHaveLength(foldersWith('worksheet.ts'));
});

test('a question that two states ask is asked once', () => {
  const labels = (state: string) => worksheetQuestions(state).map(({ label }) => label);
  const shared = labels('VT').filter((label) => labels('MA').includes(label));
  expect(shared).toContain('§63(f) qualification count');
  expect(labels('')).toHaveLength(new Set(labels('')).size);
});
