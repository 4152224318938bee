import { createHash, randomUUID } from 'node:crypto';
import { readdir, rm } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { errorCodeOf } from './errorCode.ts';

/**
 * Identifies this machine in the names of temporary files. Several machines may share a folder, and
 * a process id means nothing on another machine.
 */
const MACHINE = createHash('sha256').update(hostname()).digest('hex').slice(0, 8);
const UNFINISHED_SAVE = new RegExp(`^\\.kestrix-${MACHINE}-(\\d+)-[\\da-f-]{36}\\.tmp$`);

const savesOfThisProcess = new Set<string>();

/**
 * Gives `save` the path of a temporary file in `folder`, and deletes that file afterwards. Before
 * that, deletes the temporary files of this machine's processes that no longer run, because each
 * may hold a copy of a client's plan.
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
    // EPERM: the process exists, but belongs to another user.
    return errorCodeOf(error) === 'EPERM';
  }
}
