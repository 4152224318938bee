import { assumptions } from './articles/assumptions.ts';
import { basics } from './articles/basics.ts';
import { examples } from './articles/examples.ts';
import { family } from './articles/family.ts';
import { health } from './articles/health.ts';
import { results } from './articles/results.ts';
import { risk } from './articles/risk.ts';
import { roth } from './articles/roth.ts';
import { saving } from './articles/saving.ts';
import { socialSecurity } from './articles/socialSecurity.ts';
import { spending } from './articles/spending.ts';
import { taxes } from './articles/taxes.ts';
import type { LearnArticle } from './articleTypes.ts';
import { hasArticleBody } from './bodyLoaders.ts';
import { learningCenterOf } from './learningCenter.ts';

/** In the order in which they are shown. */
const CATEGORIES = [
  basics,
  results,
  saving,
  spending,
  socialSecurity,
  taxes,
  roth,
  health,
  family,
  risk,
  assumptions,
  examples,
];

const FEATURED_SLUGS = [
  'three-big-questions-spending-time-risk',
  'social-security-claiming-age-basics',
  'how-much-can-i-spend',
  'roth-conversion-basics',
  'healthcare-before-65',
  'understanding-monte-carlo-success-rate',
];

export const ARTICLES: readonly LearnArticle[] = CATEGORIES.flatMap(({ id, articles }) =>
  articles.map((record) => ({
    ...record,
    category: id,
    isPlanned: !record.blocks && !hasArticleBody(record.slug),
  })),
);

export const {
  getArticle,
  getCategory,
  categorySummaries,
  articlesInCategory,
  featuredArticles,
  searchArticles,
} = learningCenterOf({
  articles: ARTICLES,
  categories: CATEGORIES,
  featuredSlugs: FEATURED_SLUGS,
});
