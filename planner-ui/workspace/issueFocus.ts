import { splitIssue, WHOLE_PLAN } from '../planFields/issueParsing.ts';
import type { PlanSection } from '../planFields/sectionOfPath.ts';
import { sectionOfPath } from '../planFields/sectionOfPath.ts';

export interface IssueTarget {
  readonly section: PlanSection | 'unknown';
  /** Null if the issue is about the plan as a whole. */
  readonly path: string | null;
}

export function firstIssue(issues: readonly string[]): IssueTarget | null {
  const [first] = issues;
  if (first === undefined) return null;
  const { path } = splitIssue(first);
  return { section: sectionOfPath(path), path: path === WHOLE_PLAN ? null : path };
}

/**
 * The section of the first issue that has one. If none has, any editor section will do, because all
 * of them list such issues.
 */
export function routeForIssues(issues: readonly string[]): PlanSection {
  for (const issue of issues) {
    const section = sectionOfPath(splitIssue(issue).path);
    if (section !== 'unknown') return section;
  }
  return 'household';
}

/**
 * Scrolls to the field of an issue and focuses it. An issue without a `path` leads to the first
 * invalid field. If there is no such field, uses the list that names the issue. False if the page
 * has neither.
 */
export function focusIssueTarget(root: HTMLElement, { section, path }: IssueTarget): boolean {
  const field =
    path === null
      ? root.querySelector<HTMLElement>('[aria-invalid="true"]')
      : root.querySelector<HTMLElement>(`[data-path="${CSS.escape(path)}"]`);
  const listId = section === 'unknown' ? '[id^="plan-issues-"]' : `#plan-issues-${section}`;
  const target = field ?? root.querySelector<HTMLElement>(listId);
  if (!target) return false;
  for (
    let fold = target.closest('details');
    fold;
    fold = fold.parentElement?.closest('details') ?? null
  ) {
    fold.open = true;
  }
  target.scrollIntoView({ block: 'center' });
  target.focus({ preventScroll: true });
  return true;
}

/** About half a second. If the page takes longer, the focus stays where it is. */
const FRAMES = 30;

/**
 * Calls `focusIssueTarget` at each frame until it succeeds, the user goes elsewhere, or `frames`
 * have passed. Returns a function that stops the attempts.
 */
export function retryFocus(
  root: () => HTMLElement | null,
  target: IssueTarget,
  isStale: () => boolean,
  frames: number = FRAMES,
): () => void {
  let frame = 0;
  const attempt = (left: number) => {
    const place = root();
    if (isStale() || (place && focusIssueTarget(place, target)) || left === 0) return;
    frame = requestAnimationFrame(() => attempt(left - 1));
  };
  attempt(frames);
  return () => cancelAnimationFrame(frame);
}
