import type { ArticleCategory } from '../articleTypes.ts';

export const results: ArticleCategory = {
  id: 'results',
  label: 'Read your results',
  blurb: 'What the figures say, and what would change them.',
  articles: [
    {
      slug: 'how-to-read-a-retirement-projection',
      title: 'How to read a projection',
      description:
        'A projection is one possible course of your life in figures. Begin with whether the money lasts, then look at single years.',
      priority: 'start',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'reading-the-results-page',
      title: 'A tour of the Results page',
      description: 'What each part of the page answers, and in which order to read it.',
      priority: 'start',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'where-the-money-comes-from-and-goes',
      title: "Where a year's money comes from and goes",
      description:
        'Every year balances: pay, benefits and withdrawals on one side, spending, taxes and savings on the other.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'using-scenarios-to-compare-choices',
      title: 'Comparing choices with scenarios',
      description:
        'Keep your plan as it is, change one thing in a copy, and see both side by side.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'sensitivity-testing-what-changes-the-answer',
      title: 'Finding out what matters most',
      description:
        'Change one figure at a time. What moves the result most deserves your attention first.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'troubleshooting-surprising-results',
      title: 'When a result surprises you',
      description: 'An odd figure usually has one of a few causes. Here is how to find it.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'how-assumptions-change-the-answer',
      title: 'How much assumptions change the answer',
      description:
        'A small change in returns or inflation, repeated for thirty years, can turn a result around.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'reports-csv-exports-and-sharing',
      title: 'Printing, exporting and sharing a plan',
      description: 'How to take a plan to your spouse, your adviser or a spreadsheet.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
  ],
};
