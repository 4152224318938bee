import { Link, useLocation } from 'react-router';
import { PLAN_SECTION_TITLES } from '../editor/fields/sectionTitles.ts';
import styles from './LearnLink.module.css';
import { getArticle } from './registry.ts';

/** Names an article, and the words in which a screen links to it. */
export interface LearnTarget {
  readonly slug: string;
  readonly label?: string;
  /** The id of an element of the article. */
  readonly anchor?: string;
}

interface LearnLinkProps extends LearnTarget {
  readonly variant?: 'inline' | 'tip' | 'button';
  readonly ariaLabel?: string;
}

/** Nothing where there is no such article, so that screens need not ask first. */
export function LearnLink(props: LearnLinkProps) {
  return getArticle(props.slug) ? <ArticleLink {...props} /> : null;
}

function ArticleLink({
  slug,
  label = 'Learn more',
  anchor,
  variant = 'inline',
  ariaLabel,
}: LearnLinkProps) {
  const { pathname, search } = useLocation();
  // Lets the article lead back to where its reader comes from.
  const learnFrom = pathname + search;
  const isOwnPath = learnFrom.startsWith('/') && !learnFrom.startsWith('//');
  return (
    <Link
      to={`/learn/${slug}${anchor ? `#${anchor}` : ''}`}
      state={isOwnPath ? { learnFrom, learnFromLabel: originLabel(pathname) } : undefined}
      className={styles[variant]}
      aria-label={ariaLabel}
    >
      {label}
      <span aria-hidden="true"> →</span>
    </Link>
  );
}

/** The section of a plan that a path leads to, if it is one. */
export function originLabel(pathname: string): string | undefined {
  const [, segment = ''] = /\/plan\/[^/]+\/([^/]+)/.exec(pathname) ?? [];
  return segment === 'assumptions-card' ? 'Your assumptions' : TITLES.get(segment);
}

const TITLES: ReadonlyMap<string, string> = new Map(Object.entries(PLAN_SECTION_TITLES));
