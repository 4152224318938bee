import { useRef, useState } from 'react';
import { Link } from 'react-router';
import { countOf } from '../../explain/countOf.ts';
import { SearchField } from '../../kit/SearchField.tsx';
import { ArticleCards } from '../ArticleCards.tsx';
import { byListingOrder } from '../listingOrder.ts';
import {
  articlesInCategory,
  categorySummaries,
  featuredArticles,
  searchArticles,
} from '../registry.ts';
import { ScrollToLearnTarget } from '../ScrollToLearnTarget.tsx';
import styles from './LearningCenterPage.module.css';
import { SearchAnnouncement } from './SearchAnnouncement.tsx';

/** Lists all articles by category, or those that a search finds. */
export function LearningCenterPage() {
  const [text, setText] = useState('');
  const field = useRef<HTMLInputElement>(null);
  const query = text.trim();
  const results = query === '' ? [] : searchArticles(query);
  const summary = query === '' ? '' : `${countOf(results.length, 'result')} for “${query}”`;
  const featured = query === '' ? featuredArticles() : [];
  return (
    <div className={styles['page']}>
      <ScrollToLearnTarget />
      <h1>Learning Center</h1>
      <p>
        The ideas behind a plan in plain words: taxes, Social Security, withdrawals and risk. Read
        what you need, then go back to your plan and try it.
      </p>
      <SearchField
        ref={field}
        label="Search the Learning Center"
        hint="Search topics, e.g. Roth, IRMAA, sequence risk"
        text={text}
        onChange={setText}
      />
      <SearchAnnouncement summary={summary} />
      {query !== '' && (
        <section aria-label="Search results">
          <h2>{summary}</h2>
          {results.length > 0 ? (
            <ArticleCards articles={results} />
          ) : (
            <NothingFound query={query} />
          )}
        </section>
      )}
      {featured.length > 0 && (
        <section aria-labelledby="featured">
          <h2 id="featured">Featured topics</h2>
          <ArticleCards articles={featured} />
        </section>
      )}
      {results.length === 0 && <CategoryIndex />}
    </div>
  );
}

function NothingFound({ query }: { readonly query: string }) {
  const categories = categorySummaries().length;
  return (
    <p>
      No matching topics for “{query}”. Try a broader word, or browse the {categories}{' '}
      {categories === 1 ? 'category' : 'categories'} below.
    </p>
  );
}

function CategoryIndex() {
  return (
    <>
      <section aria-labelledby="categories" className={styles['categories']}>
        <h2 id="categories">Browse by category</h2>
        {categorySummaries().map(({ category: { id, label, blurb }, count }) => (
          <section key={id} aria-labelledby={id}>
            <h3 id={id}>{label}</h3>
            <p className={styles['blurb']}>
              {countOf(count, 'article')} · {blurb}
            </p>
            <ArticleCards
              areOfOneCategory
              articles={articlesInCategory(id).toSorted(byListingOrder)}
            />
          </section>
        ))}
      </section>
      <section aria-label="Reference" className={styles['reference']}>
        <p>
          <Link to="/learn/glossary">Glossary</Link>
          Plain definitions of the terms used across the app.
        </p>
        <p>
          <Link to="/learn/sources">Sources & review methodology</Link>
          Where the rules come from and how often they are reviewed.
        </p>
      </section>
    </>
  );
}
