import type { LearnArticle, LearnCategory } from './articleTypes.ts';
import { searchArticles } from './searchArticles.ts';

export interface LearningCenterContent {
  readonly articles: readonly LearnArticle[];
  /** In the order in which they are shown. */
  readonly categories: readonly LearnCategory[];
  readonly featuredSlugs: readonly string[];
}

/** The functions with which screens find articles and their categories. */
export interface LearningCenter {
  readonly getArticle: (slug: string) => LearnArticle | undefined;
  readonly getCategory: (id: string) => LearnCategory | undefined;
  readonly categorySummaries: () => readonly CategorySummary[];
  readonly articlesInCategory: (id: string) => readonly LearnArticle[];
  readonly featuredArticles: () => readonly LearnArticle[];
  readonly searchArticles: (query: string) => readonly LearnArticle[];
}

interface CategorySummary {
  readonly category: LearnCategory;
  readonly count: number;
}

export function learningCenterOf(content: LearningCenterContent): LearningCenter {
  const { articles, categories, featuredSlugs } = content;
  const bySlug = new Map(articles.map((article) => [article.slug, article]));
  const articlesInCategory = (id: string) => articles.filter(({ category }) => category === id);
  return {
    getArticle: (slug) => bySlug.get(slug),
    getCategory: (id) => categories.find((category) => category.id === id),
    categorySummaries: () =>
      categories.map((category) => ({ category, count: articlesInCategory(category.id).length })),
    articlesInCategory,
    featuredArticles: () => featuredSlugs.flatMap((slug) => bySlug.get(slug) ?? []),
    searchArticles: (query) => searchArticles(articles, query),
  };
}
