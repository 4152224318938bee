import { expect, test } from 'vitest';
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { useRecordChanges } from './useRecordChanges.ts';

type Changes = ReturnType<typeof useRecordChanges>;

interface ScreenProps {
  readonly reload: () => Promise<void>;
  /** The notices, the reloads and the values of successful changes, in order. */
  readonly happened: (string | null)[];
  readonly onShown: (changes: Changes) => void;
}

function Screen({ reload, happened, onShown }: ScreenProps) {
  const changes = useRecordChanges({
    tell: (notice) => happened.push(notice),
    textOf: (reason) => reason,
    reload: () => reload().then(() => happened.push('reloaded')),
  });
  onShown(changes);
  return null;
}

async function openScreen(reload = async () => {}) {
  const happened: (string | null)[] = [];
  let shown: Changes | undefined;
  render(
    <Screen
      reload={reload}
      happened={happened}
      onShown={(changes) => {
        shown = changes;
      }}
    />,
  );
  await expect.poll(() => shown).toBeDefined();
  const change = async (send: () => Promise<Answer<string>>) =>
    shown?.change(send, (value) => happened.push(value));
  return { happened, change, isBusy: () => shown?.isBusy };
}

test.each<[string, () => Promise<Answer<string>>, readonly (string | null)[]]>([
  ['made', async () => answer('done'), [null, 'done']],
  ['refused', async () => refuse('cap_reached'), ['cap_reached']],
  [
    'refused since the record has moved on',
    async () => refuse('revision_conflict'),
    ['reloaded', 'revision_conflict'],
  ],
  ['lost on its way', () => Promise.reject(new Error('gone')), ['storage_error']],
  [
    'never sent',
    () => {
      throw new Error('no library');
    },
    ['storage_error'],
  ],
])('a change that is %s is told, and the next one can be made', async (_what, send, expected) => {
  const { happened, change, isBusy } = await openScreen();
  await change(send);
  expect(happened).toEqual(expected);
  await expect.poll(isBusy).toBe(false);
  expect(await change(async () => answer('next'))).toBe(true);
});

test('nothing else is changed before a record that has moved on was read again', async () => {
  const reading = Promise.withResolvers<void>();
  const { happened, change, isBusy } = await openScreen(() => reading.promise);
  const conflict = change(async () => refuse('revision_conflict'));
  await expect.poll(isBusy).toBe(true);
  expect(await change(async () => answer('too early'))).toBe(false);
  reading.reject(new Error('gone'));
  expect(await conflict).toBe(false);
  expect(happened).toEqual(['storage_error']);
  expect(await change(async () => answer('next'))).toBe(true);
});

test('whoever has left the screen hears nothing more of it', async () => {
  const sending = Promise.withResolvers<Answer<string>>();
  const { happened, change } = await openScreen();
  const changed = change(() => sending.promise);
  render(null);
  sending.resolve(answer('done'));
  expect(await changed).toBe(true);
  expect(happened).toEqual([]);
});
