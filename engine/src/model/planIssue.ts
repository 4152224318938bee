/**
 * Where something stands in a plan: member names and list indexes. The path starts at the plan's
 * root or, inside a rule, at the record that the rule checks.
 */
export type PlanPath = readonly PropertyKey[];

export interface PlanIssue {
  readonly path: PlanPath;
  readonly message: string;
}

export type AddIssue = (path: PlanPath, message: string) => void;

/** The text of an issue. It begins with the path, by which screens find the issues of a field. */
export function planIssueText({ path, message }: PlanIssue): string {
  return `${path.length === 0 ? '(root)' : path.map(String).join('.')}: ${message}`;
}
