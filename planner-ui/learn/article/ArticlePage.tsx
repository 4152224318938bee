import { Suspense, use } from 'react';
import { Link, useParams } from 'react-router';
import { ButtonLink } from '../../kit/Button.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { TypeChip } from '../../kit/TypeChip.tsx';
import { RouteErrorBoundary } from '../../routes/RouteErrorBoundary.tsx';
import { RouteFallback } from '../../routes/RouteFallback.tsx';
import { ArticleCards } from '../ArticleCards.tsx';
import type { LearnArticle } from '../articleTypes.ts';
import { loadArticleBody } from '../bodyLoaders.ts';
import { isReadable } from '../listingOrder.ts';
import { getArticle, getCategory } from '../registry.ts';
import { ScrollToLearnTarget } from '../ScrollToLearnTarget.tsx';
import { ArticleBody } from './ArticleBody.tsx';
import styles from './ArticlePage.module.css';
import { BackLink } from './BackLink.tsx';
import { OpenExampleButton } from './OpenExampleButton.tsx';
import { SourceList } from './SourceList.tsx';
import { formatReviewed } from './sourceTexts.ts';

export function ArticlePage() {
  const { slug = '' } = useParams();
  const article = getArticle(slug);
  return (
    <article className={styles['page']}>
      <ScrollToLearnTarget />
      <BackLink />
      {article ? <ArticleShell key={slug} article={article} /> : <ArticleNotFound />}
    </article>
  );
}

interface ArticleProps {
  readonly article: LearnArticle;
}

function ArticleShell({ article }: ArticleProps) {
  const { title, description, exampleId } = article;
  return (
    <>
      <header className={styles['head']}>
        <p className={styles['category']}>
          {getCategory(article.category)?.label}
          {!isReadable(article) && <TypeChip>Planned</TypeChip>}
        </p>
        <h1>{title}</h1>
        <p className={styles['lede']}>{description}</p>
      </header>
      {isReadable(article) ? (
        <>
          {exampleId && <OpenExampleButton exampleId={exampleId} />}
          <RouteErrorBoundary>
            <Suspense fallback={<RouteFallback />}>
              <ArticleContent article={article} />
            </Suspense>
          </RouteErrorBoundary>
        </>
      ) : (
        <PlannedNote />
      )}
    </>
  );
}

function ArticleContent({ article }: ArticleProps) {
  const { slug, blocks, relatedArticles, sourceUrls, lastReviewed } = article;
  const related = relatedArticles.flatMap((other) => getArticle(other) ?? []).filter(isReadable);
  return (
    <>
      <ArticleBody blocks={blocks ?? use(loadArticleBody(slug)) ?? []} />
      {related.length > 0 && (
        <section aria-label="Related articles" className={styles['related']}>
          <h2>Related</h2>
          <ArticleCards articles={related} />
        </section>
      )}
      <footer className={styles['foot']}>
        <SourceList urls={sourceUrls} />
        <p>Last reviewed {formatReviewed(lastReviewed)}.</p>
      </footer>
    </>
  );
}

function PlannedNote() {
  return (
    <>
      <Notice kind="info">
        <p>
          This article is planned but not written yet. In the meantime, explore the planner or
          browse other topics.
        </p>
      </Notice>
      <div>
        <ButtonLink to="/learn">Back to the Learning Center</ButtonLink>
      </div>
    </>
  );
}

function ArticleNotFound() {
  return (
    <>
      <h1>Article not found</h1>
      <p className={styles['lede']}>
        We couldn’t find that article. It may have moved, or the link may be out of date.
      </p>
      <p>
        <Link to="/learn">Browse the Learning Center</Link> to find what you’re looking for.
      </p>
    </>
  );
}
