import { Fragment } from 'react';
import { Link } from 'react-router';
import { displayOffsetOf, offsetAdvice } from '../planFields/issueParsing.ts';
import { issuesForSection, sectionsWithIssues } from '../planFields/issueQueries.ts';
import type { PlanSection } from '../planFields/sectionOfPath.ts';
import { usePages } from '../routes/pages.tsx';
import styles from './IssueList.module.css';
import { useParsedIssues, usePlan } from './planContext.ts';

/** The list of issues in an editor section. Links to issues without a field lead here. */
export function Issues({ section }: { readonly section: PlanSection }) {
  const { plan } = usePlan();
  const issues = issuesForSection(useParsedIssues()?.all ?? [], section);
  if (issues.length === 0) return null;
  return (
    <ul
      id={`plan-issues-${section}`}
      className={styles['issues']}
      aria-label="Fix these to store the plan"
      tabIndex={-1}
    >
      {issues.map(({ path, message, label, advice }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two issues of one entry may read the same
        <li key={index} title={`${path}: ${message}`}>
          <strong>{label}</strong>: {offsetAdvice(advice, displayOffsetOf(path, plan))}
        </li>
      ))}
    </ul>
  );
}

/** Names the pages on which the plan's issues can be corrected. */
export function IssueSectionsSentence() {
  const { issues } = usePlan();
  const found = sectionsWithIssues(issues);
  const pages = usePages().rail.flatMap((group) => group.pages);
  const sections = pages.filter(({ address }) => found.has(address));
  if (sections.length === 0) {
    const entries = issues.length > 1 ? 'entries' : 'entry';
    return <>Open the page that holds the {entries}; its issue list names each field.</>;
  }
  const isOne = sections.length === 1;
  return (
    <>
      The issue {isOne ? 'list' : 'lists'} on{' '}
      {sections.map(({ address, title }, index) => (
        <Fragment key={address}>
          {separator(index, sections.length)}
          <Link to={`../${address}`}>{title}</Link>
        </Fragment>
      ))}{' '}
      {isOne ? 'names' : 'name'} each field.
    </>
  );
}

function separator(index: number, count: number): string {
  if (index === 0) return '';
  if (index < count - 1) return ', ';
  return count === 2 ? ' and ' : ', and ';
}
