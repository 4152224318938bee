export interface GlossaryTerm {
  /** The fragment that links to the entry, after the "#" in the page's address. */
  readonly id: string;
  readonly term: string;
  /** What an acronym is short for. */
  readonly expansion?: string;
  readonly definition: string;
}

export const GLOSSARY_TERMS: readonly GlossaryTerm[] = [
  {
    id: 'aca',
    term: 'ACA',
    expansion: 'Affordable Care Act',
    definition:
      'The law under which people without coverage at work or Medicare can buy health insurance on a marketplace, some of them with a tax credit.',
  },
  {
    id: 'agi',
    term: 'AGI',
    expansion: 'adjusted gross income',
    definition:
      'All your taxable income of a year, less a few deductions such as money put into a traditional IRA. Many other sums on the return begin with it.',
  },
  {
    id: 'amt',
    term: 'AMT',
    expansion: 'alternative minimum tax',
    definition:
      'A second way to work out income tax, with fewer deductions. You pay the higher of the two.',
  },
  {
    id: 'annuity',
    term: 'Annuity',
    definition:
      'A contract with an insurer: you pay once or for some years, and receive an income, often for as long as you live.',
  },
  {
    id: 'asset-allocation',
    term: 'Asset allocation',
    definition: 'How your savings are split between stocks, bonds and cash.',
  },
  {
    id: 'basis',
    term: 'Basis',
    definition:
      'What you have paid for an investment, or put into an account after tax. It is not taxed again when you take it out.',
  },
  {
    id: 'brokerage-account',
    term: 'Brokerage account',
    definition:
      'An ordinary account for investments, without tax rules of its own. Interest, dividends and gains are taxed as they come.',
  },
  {
    id: 'capital-gain',
    term: 'Capital gain',
    definition:
      'What you get for an investment above what you paid. After more than a year it is long-term, and taxed at lower rates.',
  },
  {
    id: 'cola',
    term: 'COLA',
    expansion: 'cost-of-living adjustment',
    definition:
      'The yearly rise of a benefit or pension with prices. Social Security has one, many pensions do not.',
  },
  {
    id: 'early-withdrawal-penalty',
    term: 'Early withdrawal penalty',
    definition: 'An extra tax of 10% on most withdrawals from retirement accounts before age 59½.',
  },
  {
    id: 'earnings-test',
    term: 'Earnings test',
    definition:
      'Holds back part of Social Security while you work and are not yet at full retirement age. Later benefits are raised for it.',
  },
  {
    id: 'effective-tax-rate',
    term: 'Effective tax rate',
    definition: 'Your whole tax divided by your whole income.',
  },
  {
    id: 'espp',
    term: 'ESPP',
    expansion: 'employee stock purchase plan',
    definition: "Lets you buy your employer's shares at a discount.",
  },
  {
    id: 'expense-ratio',
    term: 'Expense ratio',
    definition: 'What a fund takes from your money each year, in percent.',
  },
  {
    id: 'fire',
    term: 'FIRE',
    expansion: 'financial independence, retire early',
    definition: 'Saving so much that work becomes a choice, often long before 65.',
  },
  {
    id: 'fpl',
    term: 'FPL',
    expansion: 'federal poverty level',
    definition:
      'An amount of income for each size of household, set each year. Credits for health insurance are measured by it.',
  },
  {
    id: 'fra',
    term: 'FRA',
    expansion: 'full retirement age',
    definition:
      'The age at which Social Security pays your whole benefit: 67 if you were born in 1960 or later.',
  },
  {
    id: 'funded-ratio',
    term: 'Funded ratio',
    definition: 'How much of your essential spending is paid by income that lasts for life.',
  },
  {
    id: 'guardrails',
    term: 'Guardrails',
    definition: 'Limits that tell you when to spend less, and when you may spend more.',
  },
  {
    id: 'hecm',
    term: 'HECM',
    expansion: 'home equity conversion mortgage',
    definition:
      'The federally insured reverse mortgage: a loan on your house that is paid back when you leave it.',
  },
  {
    id: 'hsa',
    term: 'HSA',
    expansion: 'health savings account',
    definition:
      'An account for medical costs. For the federal tax, money goes in, grows and comes out untaxed.',
  },
  {
    id: 'inflation',
    term: 'Inflation',
    definition: 'The rise of prices. What costs a dollar now costs more later.',
  },
  {
    id: 'ira',
    term: 'IRA',
    expansion: 'individual retirement account',
    definition: 'A retirement account of your own, not tied to an employer.',
  },
  {
    id: 'irmaa',
    term: 'IRMAA',
    expansion: 'income-related monthly adjustment amount',
    definition:
      'What people with a high income pay for Medicare on top of the usual premiums. The income of two years earlier decides.',
  },
  {
    id: 'itemized-deductions',
    term: 'Itemized deductions',
    definition:
      'Single costs, such as state taxes, mortgage interest and gifts, that you take off your income in place of the standard deduction.',
  },
  {
    id: 'magi',
    term: 'MAGI',
    expansion: 'modified adjusted gross income',
    definition: 'AGI with some untaxed income added back. Each program adds back something else.',
  },
  {
    id: 'marginal-tax-rate',
    term: 'Marginal tax rate',
    definition: 'What the next dollar of income would cost you in tax.',
  },
  {
    id: 'medicare',
    term: 'Medicare',
    definition:
      'The federal health insurance from 65 on. Part A pays for hospitals, Part B for doctors, Part D for medicines.',
  },
  {
    id: 'monte-carlo',
    term: 'Monte Carlo simulation',
    definition:
      'Plays a plan through many possible markets and counts in how many the money lasts.',
  },
  {
    id: 'niit',
    term: 'NIIT',
    expansion: 'net investment income tax',
    definition: 'A further tax of 3.8% on investment income, for people with a high income.',
  },
  {
    id: 'nominal-dollars',
    term: 'Nominal dollars',
    definition:
      'Amounts as they will stand on the statements of a future year. Also called future dollars.',
  },
  {
    id: 'nua',
    term: 'NUA',
    expansion: 'net unrealized appreciation',
    definition:
      "The gain on an employer's shares in a workplace plan. Under some conditions it is taxed at the lower rates of long-term gains.",
  },
  {
    id: 'pia',
    term: 'PIA',
    expansion: 'primary insurance amount',
    definition:
      'The monthly Social Security benefit that you get if you claim at full retirement age.',
  },
  {
    id: 'probate',
    term: 'Probate',
    definition:
      "The court's work of settling what someone leaves. Accounts with a named beneficiary go past it.",
  },
  {
    id: 'qcd',
    term: 'QCD',
    expansion: 'qualified charitable distribution',
    definition:
      'A gift that goes straight from your IRA to a charity, from age 70½ on, and never counts as your income.',
  },
  {
    id: 'rmd',
    term: 'RMD',
    expansion: 'required minimum distribution',
    definition:
      'What you must take out of traditional retirement accounts each year, from age 73 or 75 on.',
  },
  {
    id: 'roth-account',
    term: 'Roth account',
    definition:
      'A retirement account for money that was taxed before it went in. Later withdrawals are tax-free under a few conditions.',
  },
  {
    id: 'roth-conversion',
    term: 'Roth conversion',
    definition:
      'Moving money from a traditional account to a Roth account. You pay income tax on it in that year.',
  },
  {
    id: 'rsu',
    term: 'RSU',
    expansion: 'restricted stock unit',
    definition:
      'A share that your employer promises you. It is pay, and taxed as such, on the day it becomes yours.',
  },
  {
    id: 'sepp',
    term: 'SEPP',
    expansion: 'substantially equal periodic payments',
    definition: 'Fixed yearly withdrawals under section 72(t), which avoid the penalty before 59½.',
  },
  {
    id: 'sequence-risk',
    term: 'Sequence-of-returns risk',
    definition: 'The danger of bad market years just when you begin to live on your savings.',
  },
  {
    id: 'ssdi',
    term: 'SSDI',
    expansion: 'Social Security Disability Insurance',
    definition: 'What Social Security pays to workers who can no longer work.',
  },
  {
    id: 'standard-deduction',
    term: 'Standard deduction',
    definition: 'An amount that everybody may take off their income before it is taxed.',
  },
  {
    id: 'step-up',
    term: 'Step-up in basis',
    definition:
      'Heirs count an investment at its value on the day of the death, so earlier gains are never taxed.',
  },
  {
    id: 'survivor-benefit',
    term: 'Survivor benefit',
    definition: 'What Social Security or a pension pays to a spouse after a death.',
  },
  {
    id: 'deferred-account',
    term: 'Tax-deferred account',
    definition:
      'A traditional IRA, 401(k) or similar account. You pay no tax on the money until you take it out.',
  },
  {
    id: 'taxable-income',
    term: 'Taxable income',
    definition: 'What is left of your income after deductions. The tax brackets apply to it.',
  },
  {
    id: 'tips',
    term: 'TIPS',
    expansion: 'Treasury Inflation-Protected Securities',
    definition: 'Federal bonds whose value rises with prices.',
  },
  {
    id: 'todays-dollars',
    term: "Today's dollars",
    definition: 'Future amounts turned into what they would buy now.',
  },
  {
    id: 'traditional-account',
    term: 'Traditional account',
    definition:
      'A retirement account for money that was not taxed when it went in. Withdrawals are taxed as income.',
  },
  {
    id: 'trust-fund',
    term: 'Trust fund',
    definition:
      'The reserves of Social Security. Once they are used up, what comes in pays for most of the benefits, not for all.',
  },
  {
    id: 'withdrawal-rate',
    term: 'Withdrawal rate',
    definition: 'The share of your savings that you take out in a year.',
  },
];
