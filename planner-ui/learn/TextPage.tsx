import { Link } from 'react-router';
import { ArticleBody } from './article/ArticleBody.tsx';
import styles from './article/ArticlePage.module.css';
import type { ArticleBlock } from './articleTypes.ts';
import { ScrollToLearnTarget } from './ScrollToLearnTarget.tsx';

interface TextPageProps {
  readonly title: string;
  readonly lede: string;
  readonly blocks: readonly ArticleBlock[];
  readonly back: { readonly to: string; readonly label: string };
}

/** A page that looks like an article but is not in the catalog of articles. */
export function TextPage({ title, lede, blocks, back }: TextPageProps) {
  return (
    <article className={styles['page']}>
      <ScrollToLearnTarget />
      <p>
        <Link to={back.to}>← {back.label}</Link>
      </p>
      <header className={styles['head']}>
        <h1>{title}</h1>
        <p className={styles['lede']}>{lede}</p>
      </header>
      <ArticleBody blocks={blocks} />
    </article>
  );
}
