import { Card } from '../kit/Card.tsx';
import styles from './LearnAboutScreen.module.css';
import { LearnLink } from './LearnLink.tsx';
import { byListingOrder } from './listingOrder.ts';
import { articlesForRoute } from './registry.ts';

const MAX_LINKS = 5;

interface LearnAboutScreenProps {
  /** The route pattern of the screen. */
  readonly route: string;
  readonly title?: string;
  readonly limit?: number;
  /** Slugs of articles that the screen links to by itself. */
  readonly exclude?: readonly string[];
}

export function LearnAboutScreen({
  route,
  title = 'Learn about this screen',
  limit = MAX_LINKS,
  exclude = [],
}: LearnAboutScreenProps) {
  const articles = articlesForRoute(route)
    .filter(({ slug }) => !exclude.includes(slug))
    .sort(byListingOrder)
    .slice(0, limit);
  if (articles.length === 0) return null;
  return (
    <Card title={title}>
      <ul className={styles['links']}>
        {articles.map((article) => (
          <li key={article.slug}>
            <LearnLink slug={article.slug} label={article.title} />
          </li>
        ))}
      </ul>
    </Card>
  );
}
