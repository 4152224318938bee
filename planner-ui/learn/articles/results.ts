/*
 * Describes the articles that help a reader understand the planner's output, as a single constant
 * checked against ArticleCategory. The entries form a small web: each names two or three others by
 * slug, some of them here and some in other categories, such as 'withdrawal-order-basics' under
 * spending. No article cites a publication, so SOURCES is not imported and the module loads
 * nothing at run time. All entries are 'stable', which fits texts about the planner itself and not
 * about yearly tax or premium figures.
 */
import type { ArticleCategory } from '../articleTypes.ts';

/**
 * Links go one way unless both entries name each other. The scenario and sensitivity articles do
 * so, but 'using-scenarios-to-compare-choices' also lists 'how-assumptions-change-the-answer',
 * which does not list it in return. When you remove or rename an article, search for its slug in
 * all categories: 'how-assumptions-change-the-answer', for example, is also named by
 * 'what-monte-carlo-proves' in the risk category. The array order keeps the two 'start' entries
 * first, then 'core', then 'deeper'; put a new article inside its own group to keep that. No entry
 * lists its own slug.
 */
export const results: ArticleCategory = {
  id: 'results',
  label: 'Read your results',
  blurb: 'What the figures say, and what would change them.',
  articles: [
    {
      slug: 'how-to-read-a-retirement-projection',
      title: 'How to read a projection',
      description:
        'What the course of your savings tells you, and which years deserve a closer look.',
      priority: 'start',
      relatedArticles: [
        'reading-the-results-page',
        'todays-dollars-vs-future-dollars',
        'understanding-monte-carlo-success-rate',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'reading-the-results-page',
      title: 'A tour of the Results page',
      description: 'What each part of the page answers, and in which order to read it.',
      priority: 'start',
      relatedArticles: [
        'where-the-money-comes-from-and-goes',
        'troubleshooting-surprising-results',
        'how-to-read-a-retirement-projection',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'where-the-money-comes-from-and-goes',
      title: "Where a year's money comes from and goes",
      description:
        'How to follow the money of a single year, from pay and benefits to spending and taxes.',
      priority: 'core',
      relatedArticles: ['reading-the-results-page', 'withdrawal-order-basics'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'using-scenarios-to-compare-choices',
      title: 'Comparing choices with scenarios',
      description:
        'Retire later, spend more, move away: see what it would change before you decide.',
      priority: 'core',
      relatedArticles: [
        'sensitivity-testing-what-changes-the-answer',
        'how-assumptions-change-the-answer',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'sensitivity-testing-what-changes-the-answer',
      title: 'Finding out what matters most',
      description: 'Five figures to try, and how to see which of them your plan depends on.',
      priority: 'core',
      relatedArticles: ['using-scenarios-to-compare-choices', 'how-assumptions-change-the-answer'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'troubleshooting-surprising-results',
      title: 'When a result surprises you',
      description: 'The usual causes of an odd figure, and how to find yours.',
      priority: 'core',
      relatedArticles: [
        'reading-the-results-page',
        'moving-to-corvanta',
        'how-corvanta-checks-its-math',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'how-assumptions-change-the-answer',
      title: 'How much assumptions change the answer',
      description: 'Why a small change in returns or inflation can turn a result around.',
      priority: 'deeper',
      relatedArticles: [
        'understanding-your-plan-assumptions',
        'sensitivity-testing-what-changes-the-answer',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'reports-csv-exports-and-sharing',
      title: 'Printing, exporting and sharing a plan',
      description:
        'How to take a plan to your spouse, your adviser (PDF), a spreadsheet (CSV) or another computer.',
      priority: 'deeper',
      relatedArticles: ['privacy-what-stays-in-your-browser', 'using-assumptions-and-provenance'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
  ],
};
