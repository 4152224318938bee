import { createHash, randomUUID } from 'node:crypto';
import { readdir, rm } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { errorCodeOf } from './errorCode.ts';

/** A folder may be shared: the number of a process says nothing about those of another machine. */
const MACHINE = createHash('sha256').update(hostname()).digest('hex').slice(0, 8);
const UNFINISHED_SAVE = new RegExp(`^\\.kestrix-${MACHINE}-(\\d+)-[\\da-f-]{36}\\.tmp$`);

const savesOfThisProcess = new Set<string>();

/**
 * Lends a hidden file name beside the one that is saved, and leaves no file under it. A program that
 * is killed meanwhile leaves a copy of a client's plan, so the next save removes what those left.
 */
export async function whileUnfinished<Result>(
  folder: string,
  save: (stage: string) => Promise<Result>,
): Promise<Result> {
  await removeWhatNobodyFinishes(folder).catch(() => {});
  const name = `.kestrix-${MACHINE}-${process.pid}-${randomUUID()}.tmp`;
  savesOfThisProcess.add(name);
  try {
    return await save(join(folder, name));
  } finally {
    await rm(join(folder, name), { force: true });
    savesOfThisProcess.delete(name);
  }
}

async function removeWhatNobodyFinishes(folder: string): Promise<void> {
  for (const name of await readdir(folder)) {
    const pid = UNFINISHED_SAVE.exec(name)?.[1];
    if (pid && !isBeingSaved(name, Number(pid))) await rm(join(folder, name), { force: true });
  }
}

function isBeingSaved(name: string, pid: number): boolean {
  if (pid === process.pid) return savesOfThisProcess.has(name);
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    // Another person's process may not be asked, but it is there.
    return errorCodeOf(error) === 'EPERM';
  }
}
