import { Link } from 'react-router';
import hidden from '../kit/hidden.module.css';
import { TypeChip } from '../kit/TypeChip.tsx';
import styles from './ArticleCards.module.css';
import type { LearnArticle } from './articleTypes.ts';
import { isReadable } from './listingOrder.ts';
import { getCategory } from './registry.ts';

interface ArticleCardsProps {
  readonly articles: readonly LearnArticle[];
  /** Whether a heading above the cards already names the category. */
  readonly areOfOneCategory?: boolean;
}

export function ArticleCards({ articles, areOfOneCategory = false }: ArticleCardsProps) {
  return (
    <ul className={styles['cards']}>
      {articles.map((article) => (
        <li key={article.slug}>
          <p className={styles['category']}>
            {!areOfOneCategory && getCategory(article.category)?.label}
            {!isReadable(article) && <TypeChip>Planned</TypeChip>}
          </p>
          <ArticleCard {...article} />
        </li>
      ))}
    </ul>
  );
}

function ArticleCard(article: LearnArticle) {
  const { slug, title, description } = article;
  return (
    <>
      {isReadable(article) ? (
        <Link to={`/learn/${slug}`}>{title}</Link>
      ) : (
        <p className={styles['title']}>
          {title}
          <span className={hidden['hidden']}> Planned article, not yet available.</span>
        </p>
      )}
      <p className={styles['description']}>{description}</p>
    </>
  );
}
