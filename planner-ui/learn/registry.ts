import { learningCenterOf } from './learningCenter.ts';

/** The articles. A link to one that is not here shows nothing, so screens may name it already. */
export const {
  getArticle,
  getCategory,
  categorySummaries,
  articlesInCategory,
  featuredArticles,
  searchArticles,
} = learningCenterOf({ articles: [], categories: [], featuredSlugs: [] });
