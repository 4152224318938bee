import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { readMessage, writeMessage } from '#platform/messageText.ts';
import type { KeptPlan, PlanSummary } from '#window-bridge/planCopiesApi.ts';
import { removeFileDurableSync, replaceFileDurableSync } from '../files/durableFile.ts';

const ENDING = '.plan';

/**
 * Stores copies of the plans that the window stores itself, each in a file of its own. The lines of
 * a file are the summary, the plan and the draft, so that a list has to parse only the first lines.
 */
export class PlanCopies {
  readonly #folder: string;

  constructor(userDataFolder: string) {
    this.#folder = join(userDataFolder, 'plan-copies');
  }

  list(): readonly PlanSummary[] {
    const names = orNull(() => readdirSync(this.#folder)) ?? [];
    return names
      .filter((name) => name.endsWith(ENDING))
      .flatMap((name) => this.#linesOf(name, ([summary]) => readLine(summary)) ?? [])
      .map((summary) => summary as PlanSummary);
  }

  read(id: string): KeptPlan | null {
    return this.#linesOf(fileName(id), ([summary, plan, draft]) => ({
      summary: readLine(summary) as PlanSummary,
      plan: readLine(plan),
      draft: readLine(draft),
    }));
  }

  keepPlan(summary: PlanSummary, plan: unknown): void {
    this.#write({ summary, plan, draft: null });
  }

  /**
   * Throws if there is no copy of the plan: a draft is stored only beside its plan. The plan gets a
   * copy, with its draft, when the window next compares its plans with their copies.
   */
  keepDraft(summary: PlanSummary, draft: unknown): void {
    const copy = this.read(summary.id);
    if (!copy) throw new Error('The plan of this draft has no copy');
    this.#write({ ...copy, summary, draft });
  }

  remove(id: string): void {
    removeFileDurableSync(join(this.#folder, fileName(id)));
  }

  #write({ summary, plan, draft }: KeptPlan): void {
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
    const lines = [summary, plan, draft].map(writeMessage);
    replaceFileDurableSync(join(this.#folder, fileName(summary.id)), lines.join('\n'));
  }

  /** Null if the copy does not exist or cannot be read. */
  #linesOf<Answer>(name: string, read: (lines: readonly string[]) => Answer): Answer | null {
    return orNull(() => read(readFileSync(join(this.#folder, name), 'utf8').split('\n')));
  }
}

/** A hash, because an id may be any text, and some systems take "A" and "a" for the same name. */
function fileName(id: string): string {
  return createHash('sha256').update(id).digest('hex') + ENDING;
}

function readLine(line = ''): unknown {
  return readMessage(line);
}

function orNull<Answer>(read: () => Answer): Answer | null {
  try {
    return read();
  } catch {
    return null;
  }
}
