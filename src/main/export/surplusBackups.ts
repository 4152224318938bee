import type { NamedBackup } from './backupNames.ts';

/**
 * Which backups go when only so many are kept. Those that a later one of the same day makes up for go
 * first: otherwise one busy morning would push out all that came before it. A library backup makes up
 * for no archive, which holds more. The new one stays, even where a clock that was set back makes it
 * the oldest.
 */
export function surplusBackups<Backup extends NamedBackup>(
  backups: readonly Backup[],
  keep: number,
  newName: string,
): Backup[] {
  const oldestFirst = backups
    .filter(({ name }) => name !== newName)
    .toSorted((a, b) => a.madeAtMs - b.madeAtMs);
  const latestOfDay = new Map<string, number>();
  for (const backup of backups) {
    const day = dayOf(backup);
    latestOfDay.set(day, Math.max(backup.madeAtMs, latestOfDay.get(day) ?? backup.madeAtMs));
  }
  const isLatest = (backup: Backup) => latestOfDay.get(dayOf(backup)) === backup.madeAtMs;
  return [
    ...oldestFirst.filter((backup) => !isLatest(backup)),
    ...oldestFirst.filter(isLatest),
  ].slice(0, Math.max(0, backups.length - keep));
}

/** Each kind of backup has days of its own. */
function dayOf({ kind, madeAtMs }: NamedBackup): string {
  return `${kind} ${new Date(madeAtMs).toDateString()}`;
}
