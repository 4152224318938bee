import { EXAMPLE_PLANS } from '../../examples/examplePlans.ts';
import type { ArticleCategory, ArticleRecord } from '../articleTypes.ts';

type ExampleFacts = readonly [description: string, ...relatedArticles: string[]];

/** The description of each example's article and the related articles, by the example's id. */
const FACTS: Readonly<Record<string, ExampleFacts>> = {
  'example-couple': [
    'Two people, two last paychecks, and everything that takes their place.',
    'how-to-read-a-retirement-projection',
    'social-security-claiming-age-basics',
  ],
  'early-career-match': [
    'What a first job and a generous employer can grow into.',
    'employer-match-and-contribution-order',
    'savings-rate-biggest-lever',
  ],
  'under-saved-single': [
    'When the money may not last, and what would help.',
    'how-much-can-i-spend',
    'sensitivity-testing-what-changes-the-answer',
  ],
  'no-head-start-grad': [
    'How far steady saving goes when nobody has saved before you.',
    'example-tamsel-account-head-start',
    'employer-match-and-contribution-order',
  ],
  'tamsel-account-head-start': [
    'What a family can do for a child in eighteen years.',
    'example-no-head-start-grad',
    'roth-conversion-basics',
  ],
  'salary-growth-escalation': [
    'The same share of a growing paycheck, for twenty-five years.',
    'how-to-model-accumulation',
    'savings-rate-biggest-lever',
  ],
  'coast-fire': [
    'Ten years of saving, then twenty of patience.',
    'what-is-fire',
    'example-barista-fire',
  ],
  'barista-fire': [
    'A smaller job instead of none, and what it does for the savings.',
    'what-is-fire',
    'example-coast-fire',
  ],
  'aggressive-saver': [
    'Half of a life without a paycheck has to be paid for in fifteen years.',
    'what-is-fire',
    'fi-number-and-four-percent-rule',
  ],
  'lean-fat-fire': [
    'What two budgets do to one pile of savings.',
    'what-is-fire',
    'fi-number-and-four-percent-rule',
  ],
  'hsa-stealth-retirement': [
    'Why some people pay medical bills from their pocket and leave the HSA alone.',
    'hsas-as-retirement-accounts',
    'hsas-and-qualified-medical-expenses',
  ],
  'all-401k-no-bridge': [
    'Enough money, but behind an age limit.',
    'example-brokerage-bridge-401k',
    'rule-of-55-and-72t',
  ],
  'brokerage-bridge-401k': [
    'Savings that are open to you at any age, for the years before 59½.',
    'example-all-401k-no-bridge',
    'rule-of-55-and-72t',
  ],
  'bridge-early-retirement': [
    'Fixed payments that open an IRA early, and what they bind you to.',
    'rule-of-55-and-72t',
    'withdrawal-order-basics',
  ],
  'early-retiree-aca': [
    'An income that is kept low on purpose, for the sake of a credit.',
    'aca-premium-tax-credits-and-magi',
    'healthcare-before-65',
  ],
  'brokerage-no-hsa': [
    'Medical costs paid from ordinary savings.',
    'example-hsa-property-depth',
    'hsas-and-qualified-medical-expenses',
  ],
  'hsa-property-depth': [
    'A health savings account, a house that is sold, and care late in life.',
    'example-brokerage-no-hsa',
    'real-estate-home-equity-and-debt',
  ],
  'moving-state-tax': [
    'What a move from Florida to Kentucky does to the taxes.',
    'what-changes-when-you-move-states',
    'state-income-taxes-in-retirement',
  ],
  'fixed-target-spending': [
    'Every wish is paid for, as long as there is money.',
    'example-guardrails-flex-goals',
    'dynamic-spending-guardrails',
  ],
  'guardrails-flex-goals': [
    'Spending a little less in time, so that the money lasts longer.',
    'example-fixed-target-spending',
    'dynamic-spending-guardrails',
  ],
  'static-allocation-control': [
    'The simplest way to plan with investments, and what it hides.',
    'example-glidepath-allocation',
    'assumption-investment-returns',
  ],
  'glidepath-allocation': [
    'Fewer stocks and more bonds as the years go by.',
    'example-static-allocation-control',
    'sequence-of-returns-risk',
  ],
  'no-annuity-brokerage': [
    'Keeping the savings, and the risk of a long life with them.',
    'example-annuity-purchases-estate',
    'longevity-risk',
  ],
  'annuity-purchases-estate': [
    'Giving up savings for payments that never end.',
    'example-no-annuity-brokerage',
    'pensions-and-annuities',
  ],
  'bracket-fill-roth': [
    'Much tax now, for tax-free years and heirs who owe nothing.',
    'roth-conversion-basics',
    'filling-a-tax-bracket-with-roth-conversions',
  ],
  'rmd-irmaa': [
    'When the law makes you take out more than you need.',
    'rmds-required-minimum-distributions',
    'irmaa-two-year-lookback',
  ],
  'survivor-years': [
    'What becomes of income, taxes and bills when one of two dies.',
    'widows-penalty-and-survivor-brackets',
    'survivor-spending-in-couple-plans',
  ],
  'ltc-shock': [
    'Three years of care, and no income to pay for them.',
    'long-term-care-costs-and-insurance',
    'long-term-care-insurance-as-risk-transfer',
  ],
  'inherited-ira-beneficiary': [
    'How the planner works out what must leave an inherited IRA.',
    'inherited-ira-10-year-rule',
    'beneficiaries-and-account-titling',
  ],
};

const FIRST_TO_OPEN = ['example-couple', 'early-career-match', 'under-saved-single'];

/** One article for each example plan, with the same title. */
export const examples: ArticleCategory = {
  id: 'examples',
  label: 'Example households',
  blurb: 'Plans to open, change and learn from.',
  articles: EXAMPLE_PLANS.map(({ id, title, learnSlug }): ArticleRecord => {
    const [description, ...relatedArticles] = FACTS[id] ?? [title];
    return {
      slug: learnSlug,
      title,
      description,
      priority: FIRST_TO_OPEN.includes(id) ? 'start' : 'core',
      exampleId: id,
      relatedArticles,
      sourceUrls: [],
      review: 'annual',
      lastReviewed: '2026-12-24',
    };
  }),
};
