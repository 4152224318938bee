import { expect, test, vi } from 'vitest';
import type { OpenedFile } from '#window-bridge/desktopApi.ts';
import { subscribeToOpenFiles } from './subscribeToOpenFiles.ts';

const first = { name: 'first.json', content: '{}' };
const second = { name: 'second.json', content: '{}' };

/** A desktop process that was started with the file `first` and reports that late. */
function slowDesktop() {
  const firstAnswer = Promise.withResolvers<OpenedFile | null>();
  let open: (file: OpenedFile) => void = () => {};
  const source = {
    getPendingOpenPlanFile: vi.fn(() => firstAnswer.promise),
    onOpenPlanFileRequest: (listener: typeof open) => {
      open = listener;
      return () => {
        open = () => {};
      };
    },
  };
  return {
    source,
    answer: () => firstAnswer.resolve(first),
    open: (file: OpenedFile) => open(file),
  };
}

test('hands on the file of the start, then each later one', async () => {
  const { source, answer, open } = slowDesktop();
  const onFile = vi.fn();
  subscribeToOpenFiles(source, onFile);
  answer();
  await expect.poll(() => onFile.mock.calls).toEqual([[first]]);
  open(second);
  expect(onFile.mock.calls).toEqual([[first], [second]]);
  // Called once at the start, and once to clear the file, which a reload would otherwise get again.
  expect(source.getPendingOpenPlanFile).toHaveBeenCalledTimes(2);
});

test('a late answer replaces no newer file, and reaches nobody who has left', async () => {
  const { source, answer, open } = slowDesktop();
  const [onFile, onFileAfterLeaving] = [vi.fn(), vi.fn()];
  subscribeToOpenFiles(source, onFile);
  open(second);
  subscribeToOpenFiles(source, onFileAfterLeaving)();
  answer();
  await new Promise((resolve) => setTimeout(resolve));
  expect(onFile.mock.calls).toEqual([[second]]);
  expect(onFileAfterLeaving).not.toHaveBeenCalled();
});
