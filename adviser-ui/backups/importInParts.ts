import type { Answer, RefusalReason } from '#archive-parser/records/answers.ts';

/**
 * Why the library refused a part of the records, which ended the import early. Null if it refused
 * none.
 */
export interface ImportRefusal {
  readonly refusal: RefusalReason | null;
}

/**
 * Limits each call, because a large part would keep the desktop process from its other work. The
 * value is a choice.
 */
const RECORDS_A_CALL = 100;

/**
 * Sends the records of a backup to the library in parts, and adds up the counts that it returns.
 */
export async function importInParts<Counts extends object>(
  entries: unknown,
  none: Counts,
  importPart: (part: readonly unknown[]) => Promise<Answer<Counts>>,
): Promise<Counts & ImportRefusal> {
  let counts = none;
  const all: readonly unknown[] = Array.isArray(entries) ? entries : [];
  for (let start = 0; start < all.length; start += RECORDS_A_CALL) {
    const imported = await importPart(all.slice(start, start + RECORDS_A_CALL));
    if (!imported.ok) return { ...counts, refusal: imported.reason };
    counts = sumOf(counts, imported.value);
  }
  return { ...counts, refusal: null };
}

function sumOf<Counts extends object>(one: Counts, other: Counts): Counts {
  const added = Object.entries<number>(other as Record<string, number>);
  const before = one as Record<string, number>;
  return Object.fromEntries(
    added.map(([name, count]) => [name, (before[name] ?? 0) + count]),
  ) as Counts;
}
