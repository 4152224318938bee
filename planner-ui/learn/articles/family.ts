import type { ArticleCategory } from '../articleTypes.ts';

export const family: ArticleCategory = {
  id: 'family',
  label: 'Couples and heirs',
  blurb: 'What changes after a death, and what is passed on.',
  articles: [
    {
      slug: 'planning-for-couples-and-survivor-years',
      title: 'Planning for two, and for the one who stays',
      description:
        'Most couples have years in which one lives alone. A plan for two has to carry them too.',
      priority: 'start',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'beneficiaries-and-account-titling',
      title: 'Who gets which account',
      description: 'The name on a form at the bank counts for more than your will.',
      priority: 'start',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'survivor-planning-for-couples',
      title: "Preparing for the survivor's years",
      description:
        'What you can settle now so that the survivor has enough income, and can find everything.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'survivor-spending-in-couple-plans',
      title: 'What one person spends after two',
      description:
        "Rent and heating stay, food and travel shrink. How the planner sets the survivor's budget.",
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'widows-penalty-and-survivor-brackets',
      title: "The widow's penalty",
      description: "After a death the same income is taxed as a single person's, at higher rates.",
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'inherited-ira-10-year-rule',
      title: 'Inheriting an IRA: ten years to empty it',
      description: 'Most heirs must take out all the money within ten years, and pay tax on it.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'step-up-in-basis',
      title: 'Why heirs pay no tax on old gains',
      description:
        'Shares and houses pass on at their value on the day of the death. Earlier gains are never taxed.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'after-tax-estate',
      title: 'What your heirs really get',
      description:
        'The same balance leaves more or less, depending on the account it is in and on who inherits.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
  ],
};
