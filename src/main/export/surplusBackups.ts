import type { NamedBackup } from './backupNames.ts';

/**
 * Which backups go when only so many are kept. Those that a later one of the same day makes up for go
 * first: otherwise one busy morning would push out all that came before it. The new one stays, even
 * where a clock that was set back makes it the oldest.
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
  for (const { madeAtMs } of backups) {
    const day = dayOf(madeAtMs);
    latestOfDay.set(day, Math.max(madeAtMs, latestOfDay.get(day) ?? madeAtMs));
  }
  const isLatest = ({ madeAtMs }: Backup) => latestOfDay.get(dayOf(madeAtMs)) === madeAtMs;
  return [
    ...oldestFirst.filter((backup) => !isLatest(backup)),
    ...oldestFirst.filter(isLatest),
  ].slice(0, Math.max(0, backups.length - keep));
}

function dayOf(timeMs: number): string {
  return new Date(timeMs).toDateString();
}
