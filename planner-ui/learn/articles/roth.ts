/*
 * Lists the articles on moving money from a traditional IRA to a Roth IRA, from the basic idea to
 * how the optimizer compares plans. It is constant data whose cited addresses come from SOURCES,
 * so a changed address is corrected there once and reaches each article that uses it. The last two
 * entries explain the planner's own method and cite nothing; the four before them depend on tax or
 * premium rules and name their publications.
 */
import type { ArticleCategory } from '../articleTypes.ts';
import { SOURCES } from './sources.ts';

/**
 * The review values follow what can make a text go out of date. Filling a bracket depends on
 * limits that are set anew each year, so it is 'annual'; what a conversion is, and what pays its
 * tax, changes only with the law, so those are 'rule-change'.
 * 'why-roth-conversions-raise-other-costs' cites two publications, for Medicare premiums and for
 * the premium credit, and a new edition of either is a reason to read it again. Its links all lead
 * to other categories, because the costs it warns of are explained there.
 */
export const roth: ArticleCategory = {
  id: 'roth',
  label: 'Roth conversions',
  blurb: 'Paying tax now to pay less later, and when that fails.',
  articles: [
    {
      slug: 'roth-conversion-basics',
      title: 'What a Roth conversion is',
      description:
        'You move money from a traditional IRA to a Roth IRA and pay the tax now. Later withdrawals are tax-free.',
      priority: 'start',
      relatedArticles: [
        'filling-a-tax-bracket-with-roth-conversions',
        'why-roth-conversions-raise-other-costs',
        'traditional-vs-roth-contributions',
      ],
      sourceUrls: [SOURCES.iraDistributions],
      review: 'rule-change',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'filling-a-tax-bracket-with-roth-conversions',
      title: 'Filling a tax bracket with Roth conversions',
      description: 'Convert as much each year as fits below the next tax rate, and no more.',
      priority: 'core',
      relatedArticles: ['marginal-vs-effective-tax-rate', 'why-roth-conversions-raise-other-costs'],
      sourceUrls: [SOURCES.incomeTax],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'paying-conversion-taxes-taxable-vs-ira',
      title: 'What pays the tax on a Roth conversion',
      description:
        'Paying it from other savings leaves more in the Roth IRA. Paying it from the IRA itself costs more than it seems.',
      priority: 'core',
      relatedArticles: ['roth-conversion-basics', 'withdrawal-order-basics'],
      sourceUrls: [SOURCES.iraDistributions],
      review: 'rule-change',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'why-roth-conversions-raise-other-costs',
      title: 'What else a Roth conversion can cost you',
      description:
        'Converted money counts as income. It can raise Medicare premiums, end a health insurance credit and tax your benefits.',
      priority: 'core',
      relatedArticles: [
        'irmaa-two-year-lookback',
        'tax-cliffs-and-bracket-edges',
        'aca-premium-tax-credits-and-magi',
      ],
      sourceUrls: [SOURCES.medicarePremiums, SOURCES.premiumCredit],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'how-the-optimizer-thinks',
      title: 'How the optimizer finds a plan',
      description:
        'It tries many conversion plans, works out each to the last year, and shows what beats your own.',
      priority: 'deeper',
      relatedArticles: ['how-the-optimizer-values-after-tax-estate', 'roth-conversion-basics'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'how-the-optimizer-values-after-tax-estate',
      title: 'What counts as better: the estate after tax',
      description:
        'A dollar in a traditional IRA is worth less to your heirs than one in a Roth IRA. The optimizer counts that.',
      priority: 'deeper',
      relatedArticles: ['assumption-heir-tax-rate', 'after-tax-estate', 'how-the-optimizer-thinks'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
  ],
};
