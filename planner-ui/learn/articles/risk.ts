import type { ArticleCategory } from '../articleTypes.ts';

export const risk: ArticleCategory = {
  id: 'risk',
  label: 'Markets and long lives',
  blurb: 'How a plan holds up when things go badly.',
  articles: [
    {
      slug: 'understanding-monte-carlo-success-rate',
      title: 'What the success rate says',
      description:
        'The planner plays your plan through a thousand possible markets. The rate says in how many the money lasts.',
      priority: 'start',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'sequence-of-returns-risk',
      title: 'Why bad years hurt most at the start',
      description:
        'Two retirements with the same average return can end very differently. The order of the years decides.',
      priority: 'start',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'why-95-percent-is-not-a-guarantee',
      title: 'Why 95% is not a promise',
      description: 'A high success rate is good news about a model. Life can still go its own way.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'longevity-risk',
      title: 'The risk of a long life',
      description:
        'Half of all people live longer than the average. A plan should last for those years too.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'inflation-risk',
      title: 'The risk of rising prices',
      description:
        'Prices that rise a little each year halve what a dollar buys in about 25 to 30 years.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'what-monte-carlo-proves',
      title: 'What a simulation can show, and what it cannot',
      description: 'It compares plans well. It does not foresee the future.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'historical-vs-random-return-models',
      title: 'Markets from history or from chance',
      description:
        'Two ways to test a plan: years that really happened, and years that are drawn at random.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
  ],
};
