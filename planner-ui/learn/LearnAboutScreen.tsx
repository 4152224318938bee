import { Card } from '../kit/Card.tsx';
import { useOpenPlanPage } from '../routes/pages.tsx';
import styles from './LearnAboutScreen.module.css';
import { LearnLink } from './LearnLink.tsx';
import { byListingOrder } from './listingOrder.ts';
import { getArticle } from './registry.ts';

const MAX_LINKS = 5;

interface LearnAboutScreenProps {
  readonly title?: string;
  readonly limit?: number;
  /** Slugs of articles that the screen links to elsewhere. */
  readonly exclude?: readonly string[];
}

/** Links to the articles that the `PageRecord` of the open page lists, at most `limit` of them. */
export function LearnAboutScreen({
  title = 'Learn about this screen',
  limit = MAX_LINKS,
  exclude = [],
}: LearnAboutScreenProps) {
  const articles = (useOpenPlanPage()?.articles ?? [])
    .filter((slug) => !exclude.includes(slug))
    .flatMap((slug) => getArticle(slug) ?? [])
    .sort(byListingOrder)
    .slice(0, limit);
  if (articles.length === 0) return null;
  return (
    <div className="no-print">
      <Card title={title}>
        <ul className={styles['links']}>
          {articles.map((article) => (
            <li key={article.slug}>
              <LearnLink slug={article.slug} label={article.title} />
            </li>
          ))}
        </ul>
      </Card>
    </div>
  );
}
