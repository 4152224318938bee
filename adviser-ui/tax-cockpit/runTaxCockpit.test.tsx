/*
 * Checks the ways in which a cockpit run can end: with a result although no worker can be had,
 * with an `AbortError`, or with the failure of its worker. `SilentWorker` never answers, so a run
 * that uses it ends only through what the test does to it.
 */
import { expect, test, vi } from 'vitest';
import { computeTaxCockpit } from '#engine/compare/taxStrategy/cockpit.ts';
import { proposedActions } from '#engine/compare/taxStrategy/testing/proposedActions.ts';
import { runTaxCockpit } from './runTaxCockpit.ts';

const request = proposedActions();

/** A worker that never replies. */
class SilentWorker extends EventTarget {
  postMessage = vi.fn();
  terminate = vi.fn();
}

const silentWorker = () => new SilentWorker() as SilentWorker & Worker;

test('a worker and a window without any come to the same documents', async () => {
  const expected = computeTaxCockpit(request);
  const createWorker = () => {
    throw new Error('No workers here.');
  };
  // The first call uses the default way to start a worker, the second one that throws. Both must
  // equal the direct calculation.
  expect(await runTaxCockpit(request)).toEqual(expected);
  expect(await runTaxCockpit(request, { createWorker })).toEqual(expected);
});

test('a withdrawn question ends its worker, and one that was withdrawn before starts none', async () => {
  const worker = silentWorker();
  const createWorker = vi.fn(() => worker);
  const leaving = new AbortController();
  const options = { signal: leaving.signal, createWorker };
  const run = runTaxCockpit(request, options);
  leaving.abort();
  const aborted = { name: 'AbortError', message: 'Tax cockpit computation was aborted.' };
  await expect(run).rejects.toMatchObject(aborted);
  expect(worker.terminate).toHaveBeenCalledOnce();
  await expect(runTaxCockpit(request, options)).rejects.toMatchObject(aborted);
  // Still one call in total: the second run got a signal that was already aborted and did not ask
  // for a worker.
  expect(createWorker).toHaveBeenCalledOnce();
});

test('a worker that dies without a word is told of', async () => {
  const worker = silentWorker();
  const run = runTaxCockpit(request, { createWorker: () => worker });
  worker.dispatchEvent(new ErrorEvent('error'));
  await expect(run).rejects.toThrow('Tax cockpit worker failed');
  expect(worker.terminate).toHaveBeenCalledOnce();
});
