import { Link, useLocation } from 'react-router';
import { useOpenPlanPage } from '../routes/pages.tsx';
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

/**
 * A link to an article. Shows nothing if there is no such article, so that screens need not check.
 */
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
  const from = useOpenPlanPage();
  // Lets the article lead back to where its reader comes from.
  const learnFrom = pathname + search;
  const isOwnPath = learnFrom.startsWith('/') && !learnFrom.startsWith('//');
  return (
    <Link
      to={`/learn/${slug}${anchor ? `#${anchor}` : ''}`}
      state={isOwnPath ? { learnFrom, learnFromLabel: from?.backLabel ?? from?.title } : undefined}
      className={styles[variant]}
      aria-label={ariaLabel}
    >
      {label}
      <span aria-hidden="true"> →</span>
    </Link>
  );
}
