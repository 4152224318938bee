import { type ParsedIssue, splitIssue, WHOLE_PLAN } from './issueParsing.ts';
import { type PlanSection, SECTION_BY_ROOT, sectionOfPath } from './sectionOfPath.ts';

/** A place in a plan: "accounts.0.balance", or the same in segments. */
type PathOrSegments = string | readonly string[];

/**
 * The issues to show in an editor section. Issues without a section of their own are shown in every
 * editor section, because otherwise they would appear in no list.
 */
export function issuesForSection(
  issues: readonly ParsedIssue[],
  key: PlanSection,
): readonly ParsedIssue[] {
  return issues.filter(({ section }) => section === key || section === 'unknown');
}

/** The path of an issue, in segments. Empty for an issue about the plan as a whole. */
export function issuePathSegments(issue: string): readonly string[] {
  const { path } = splitIssue(issue);
  return path === WHOLE_PLAN ? [] : path.split('.');
}

export function hasIssueUnder(issues: readonly string[], ...paths: PathOrSegments[]): boolean {
  const places = paths.map(segmentsOf);
  return issues.map(issuePathSegments).some((at) => places.some((place) => isUnder(place, at)));
}

export function hasIssueAt(issues: readonly string[], path: PathOrSegments): boolean {
  const place = segmentsOf(path);
  return issues
    .map(issuePathSegments)
    .some((at) => at.length === place.length && isUnder(place, at));
}

/** Returns the issues without those of list items from `length` on, which were just removed. */
export function withoutIssuesBeyond(
  issues: readonly string[],
  listPath: PathOrSegments,
  length: number,
): readonly string[] {
  const list = segmentsOf(listPath);
  return issues.filter((issue) => {
    const at = issuePathSegments(issue);
    const position = at[list.length] ?? '';
    return !(isUnder(list, at) && /^[0-9]+$/.test(position) && Number(position) >= length);
  });
}

/** The sections that the issues belong to, as far as `namedSectionOf` knows them. */
export function sectionsWithIssues(issues: readonly string[]): ReadonlySet<string> {
  return new Set(issues.flatMap((issue) => namedSectionOf(splitIssue(issue).path) ?? []));
}

/**
 * Like `sectionOfPath`, but also knows the section of some members that `SECTION_BY_ROOT` leaves
 * out.
 */
function namedSectionOf(path: string): PlanSection | undefined {
  const section = sectionOfPath(path);
  return section === 'unknown' ? SECTION_BY_PLAN_KEY.get(path.split('.')[0] ?? '') : section;
}

const SECTION_BY_PLAN_KEY: ReadonlyMap<string, PlanSection> = new Map([
  ...SECTION_BY_ROOT,
  ['retirementActionEligibilityFacts', 'strategy'],
  ['retirementActionAnnualTaxFacts', 'strategy'],
  ['scenarios', 'scenarios'],
]);

function segmentsOf(path: PathOrSegments): readonly string[] {
  return typeof path === 'string' ? path.split('.').filter((segment) => segment !== '') : path;
}

function isUnder(place: readonly string[], at: readonly string[]): boolean {
  return place.every((segment, index) => at[index] === segment);
}
