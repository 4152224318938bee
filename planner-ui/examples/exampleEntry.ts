import type { Plan } from '#engine/model/plan.ts';

/** A household of the example library, with texts about it. */
export interface ExampleEntry {
  readonly id: string;
  readonly title: string;
  /** What there is to learn from the household. */
  readonly teaches: string;
  /** The article about the household. */
  readonly learnSlug: string;
  /** One sentence on what to watch or try in the open plan. */
  readonly lookFor?: string;
  /** Returns a new plan each time, so that callers may change it. */
  readonly build: () => Plan;
}
