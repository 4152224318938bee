/*
 * Supplies the articles on market risk, long life and inflation as static data, built once when
 * the module loads. The success-rate article is the hub: three others here link back to it, and so
 * do articles on results and spending. Links out of the category lead to the remedies, such as
 * guardrails and annuities, which live under spending. SOURCES is needed for one entry only, the
 * article on longevity.
 */
import type { ArticleCategory } from '../articleTypes.ts';
import { SOURCES } from './sources.ts';

/**
 * 'longevity-risk' is the exception among these entries: it rests on the published life expectancy
 * table, so it has a source and the review value 'annual', while the others are 'stable' with an
 * empty source list. Keep the two fields in step when an article starts to quote published
 * figures. Several links are pairs that cross into the spending category: 'inflation-risk' with
 * 'cola-and-inflation-protection', and 'longevity-risk' with 'pensions-and-annuities'. If one side
 * of such a pair is renamed, the other side's string has to follow, or the link names a slug that
 * no article has.
 */
export const risk: ArticleCategory = {
  id: 'risk',
  label: 'Markets and long lives',
  blurb: 'How a plan holds up when things go badly.',
  articles: [
    {
      slug: 'understanding-monte-carlo-success-rate',
      title: 'What the success rate says',
      description:
        'What a good rate is, and why you need not aim for 100%. The rate comes from a Monte Carlo simulation.',
      priority: 'start',
      relatedArticles: [
        'why-95-percent-is-not-a-guarantee',
        'sequence-of-returns-risk',
        'how-much-can-i-spend',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'sequence-of-returns-risk',
      title: 'Sequence risk: why bad years hurt most at the start',
      description:
        'Two retirements with the same average return can end very differently, depending on when the crash comes.',
      priority: 'start',
      relatedArticles: [
        'understanding-monte-carlo-success-rate',
        'dynamic-spending-guardrails',
        'withdrawal-order-basics',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'why-95-percent-is-not-a-guarantee',
      title: 'Why 95% is not a promise',
      description: 'A high success rate is good news about a model. Life can still go its own way.',
      priority: 'core',
      relatedArticles: ['understanding-monte-carlo-success-rate', 'what-monte-carlo-proves'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'longevity-risk',
      title: 'The risk of a long life',
      description: 'How likely you are to reach 90 or 95, and what pays for those years.',
      priority: 'core',
      relatedArticles: [
        'assumption-longevity-planning-age',
        'social-security-claiming-age-basics',
        'pensions-and-annuities',
      ],
      sourceUrls: [SOURCES.lifeExpectancy],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'inflation-risk',
      title: 'The risk of rising prices',
      description: 'Which income keeps up with prices, and which buys less every year.',
      priority: 'core',
      relatedArticles: [
        'todays-dollars-vs-future-dollars',
        'cola-and-inflation-protection',
        'assumption-general-inflation',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'what-monte-carlo-proves',
      title: 'What a simulation can show, and what it cannot',
      description:
        'What a Monte Carlo run is good for, and why two programs come to different rates.',
      priority: 'deeper',
      relatedArticles: ['how-assumptions-change-the-answer', 'historical-vs-random-return-models'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'historical-vs-random-return-models',
      title: 'Markets from history or from chance',
      description: 'Two ways to test a plan, and what each of them misses.',
      priority: 'deeper',
      relatedArticles: ['understanding-monte-carlo-success-rate', 'sequence-of-returns-risk'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
  ],
};
