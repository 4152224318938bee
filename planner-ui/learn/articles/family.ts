import type { ArticleCategory } from '../articleTypes.ts';
import { SOURCES } from './sources.ts';

export const family: ArticleCategory = {
  id: 'family',
  label: 'Couples and heirs',
  blurb: 'What changes after a death, and what is passed on.',
  articles: [
    {
      slug: 'planning-for-couples-and-survivor-years',
      title: 'Planning for two, and for the one who stays',
      description: 'How long the money has to last, and what changes after the first death.',
      priority: 'start',
      relatedArticles: [
        'survivor-planning-for-couples',
        'survivor-spending-in-couple-plans',
        'spousal-and-survivor-benefits',
      ],
      sourceUrls: [SOURCES.lifeExpectancy],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'beneficiaries-and-account-titling',
      title: 'Who gets which account',
      description: 'Forms, joint accounts and wills: which of them decides, and when.',
      priority: 'start',
      relatedArticles: ['after-tax-estate', 'inherited-ira-10-year-rule', 'step-up-in-basis'],
      sourceUrls: [SOURCES.iraDistributions],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'survivor-planning-for-couples',
      title: "Preparing for the survivor's years",
      description: 'Choices, money and papers to put in order while there is time.',
      priority: 'core',
      relatedArticles: [
        'planning-for-couples-and-survivor-years',
        'beneficiaries-and-account-titling',
        'pensions-and-annuities',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'survivor-spending-in-couple-plans',
      title: 'What one person spends after two',
      description: 'How to find the budget of a survivor, line by line.',
      priority: 'core',
      relatedArticles: [
        'building-a-retirement-spending-budget',
        'planning-for-couples-and-survivor-years',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'widows-penalty-and-survivor-brackets',
      title: "The widow's penalty",
      description:
        'Which limits shrink after a death, what that costs, and when it hardly matters.',
      priority: 'core',
      relatedArticles: [
        'survivor-planning-for-couples',
        'marginal-vs-effective-tax-rate',
        'roth-conversion-basics',
      ],
      sourceUrls: [SOURCES.incomeTax],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'inherited-ira-10-year-rule',
      title: 'Inheriting an IRA: ten years to empty it',
      description:
        'Who has to hurry with the inheritance, who has more time, and what it does to your taxes.',
      priority: 'core',
      relatedArticles: [
        'beneficiaries-and-account-titling',
        'after-tax-estate',
        'example-inherited-ira-beneficiary',
      ],
      sourceUrls: [SOURCES.iraDistributions, SOURCES.incomeTax],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'step-up-in-basis',
      title: 'Why heirs pay no tax on old gains',
      description:
        'The step-up in basis: what it spares your heirs, and which accounts do not have it.',
      priority: 'core',
      relatedArticles: ['taxable-brokerage-basis-and-capital-gains', 'after-tax-estate'],
      sourceUrls: [],
      review: 'rule-change',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'after-tax-estate',
      title: 'What your heirs really get',
      description:
        'The same balance leaves your children more or less, depending on the account it is in.',
      priority: 'deeper',
      relatedArticles: [
        'step-up-in-basis',
        'assumption-heir-tax-rate',
        'beneficiaries-and-account-titling',
      ],
      sourceUrls: [SOURCES.iraDistributions],
      review: 'rule-change',
      lastReviewed: '2026-12-24',
    },
  ],
};
