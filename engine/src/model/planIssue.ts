/** Where something stands in a plan: member names and list indexes, from the plan's root. */
export type PlanPath = readonly PropertyKey[];

/** One thing that is wrong with a plan. */
export interface PlanIssue {
  readonly path: PlanPath;
  readonly message: string;
}

/** Receives an issue that a rule found. */
export type AddIssue = (path: PlanPath, message: string) => void;

/** The text of an issue. Screens find a field's issues by the path that it begins with. */
export function planIssueText({ path, message }: PlanIssue): string {
  return `${path.length === 0 ? '(root)' : path.map(String).join('.')}: ${message}`;
}
