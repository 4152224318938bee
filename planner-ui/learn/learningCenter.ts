import type { LearnArticle, LearnCategory } from './articleTypes.ts';
import { byListingOrder } from './listingOrder.ts';

export interface LearningCenterContent {
  readonly articles: readonly LearnArticle[];
  /** In the order in which they are shown. */
  readonly categories: readonly LearnCategory[];
  readonly featuredSlugs: readonly string[];
}

/** What the screens ask the Learning Center. */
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

/** Finds every word of the query, those with one in the title first. */
function searchArticles(articles: readonly LearnArticle[], query: string): readonly LearnArticle[] {
  const words = query.toLowerCase().split(/\s+/);
  const holds = (text: string) => words.every((word) => text.toLowerCase().includes(word));
  const found = articles.filter(({ title, description, slug }) =>
    holds(`${title} ${description} ${slug}`),
  );
  return found.toSorted(
    (a, b) => Number(holds(b.title)) - Number(holds(a.title)) || byListingOrder(a, b),
  );
}
