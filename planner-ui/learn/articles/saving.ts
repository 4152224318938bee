import type { ArticleCategory } from '../articleTypes.ts';

export const saving: ArticleCategory = {
  id: 'saving',
  label: 'Saving while you work',
  blurb: 'Where to save, how much, and what an employer adds.',
  articles: [
    {
      slug: 'employer-match-and-contribution-order',
      title: "The employer's match, and where to save first",
      description:
        'Many employers add money when you save. It usually comes before every other place for your savings.',
      priority: 'start',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'savings-rate-biggest-lever',
      title: 'How much you save matters most',
      description:
        'In the first decades, the share of your pay that you save counts for more than the return on it.',
      priority: 'start',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'traditional-vs-roth-contributions',
      title: 'Traditional or Roth: tax now or later',
      description:
        'One is taxed when the money comes out, the other when it goes in. Your tax rates then and now decide.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'how-to-model-accumulation',
      title: 'Entering what you save each year',
      description:
        'How to tell the planner what goes into each account, when it rises and when it ends.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'hsas-as-retirement-accounts',
      title: 'A health savings account for retirement',
      description:
        'Money for medical costs can go in, grow and come out untaxed. Some people keep it for later life.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'fees-expense-ratios-and-compounding-drag',
      title: 'What fees cost over the years',
      description:
        'One percent a year sounds small. Over thirty years it can take a quarter of your savings.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'what-is-fire',
      title: 'Retiring early: what FIRE means',
      description:
        'Financial independence, retire early: the idea, its varieties, and what is harder before 60.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'fi-number-and-four-percent-rule',
      title: 'How much is enough? The 4% rule',
      description:
        "A year's spending times 25 is a first answer to how much you need. What it rests on, and where it fails.",
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'rule-of-55-and-72t',
      title: 'Getting your retirement money early without a penalty',
      description:
        'Withdrawals before 59½ usually cost 10% extra. The rule of 55 and 72(t) payments are two ways around it.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'rsus-and-espp',
      title: 'Company shares: RSUs and ESPPs',
      description:
        'Shares from your employer are pay when they become yours, and an investment from then on.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
  ],
};
