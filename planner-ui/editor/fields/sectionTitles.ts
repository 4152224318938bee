/** The sections of a plan's workspace by their part of the address, in the order of its rail. */
export const PLAN_SECTION_TITLES = {
  household: 'Household',
  'social-security': 'Social Security',
  accounts: 'Accounts',
  insurance: 'Insurance',
  income: 'Income',
  'income-floor': 'Income floor',
  spending: 'Spending',
  strategy: 'Strategy',
  assumptions: 'Assumptions',
  insights: 'Insights',
  optimize: 'Roth & Tax Optimizer',
  'spending-solver': 'How much can I spend?',
  'social-security-analysis': 'Social Security Optimizer',
  results: 'Results',
  'monte-carlo': 'Monte Carlo',
  scenarios: 'Scenarios',
  'household-map': 'Household map',
  survivor: 'Survivor transition',
  relocation: 'Relocation Compare',
  report: 'Report',
  'assumptions-card': 'Assumptions card',
} as const;

export type PlanSectionKey = keyof typeof PLAN_SECTION_TITLES;

export const RAIL_ORDER = Object.keys(PLAN_SECTION_TITLES) as readonly PlanSectionKey[];

/** Takes a section's key, or a path of the workspace that begins with it. */
export function sectionTitleOf(path: string): string | null {
  const first = path.split('/').find((part) => part !== '');
  const key = RAIL_ORDER.find((section) => section === first);
  return key === undefined ? null : PLAN_SECTION_TITLES[key];
}

/** The editor section that holds the field of a plan path. */
export function sectionOfPath(path: string): PlanSectionKey | 'unknown' {
  const segments = path.split('.');
  const [root = '', second = '', third = ''] = segments;
  if (root === 'incomes' && SOCIAL_SECURITY_LEAVES.has(third)) return 'social-security';
  if (root === 'household' && segments.length === 2 && STRATEGY_HOUSEHOLD_LEAVES.has(second)) {
    return 'strategy';
  }
  return SECTION_BY_ROOT.get(root) ?? 'unknown';
}

/** By the plan's own members. Fields of the others have no section that could show them. */
export const SECTION_BY_ROOT: ReadonlyMap<string, PlanSectionKey> = new Map([
  ['household', 'household'],
  ['assumptions', 'assumptions'],
  ['strategies', 'strategy'],
  ['annualFederalTaxFacts', 'strategy'],
  ['expenses', 'spending'],
  ['accounts', 'accounts'],
  ['incomes', 'income'],
  ['insurance', 'insurance'],
  ['careEvents', 'insurance'],
  ['incomeFloor', 'income-floor'],
]);

const SOCIAL_SECURITY_LEAVES: ReadonlySet<string> = new Set([
  'claimAge',
  'piaMonthly',
  'earnings',
  'earningsProjection',
  'coveredQuarters',
  'formerSpouses',
  'disability',
]);

const STRATEGY_HOUSEHOLD_LEAVES: ReadonlySet<string> = new Set(['capitalLossCarryforward']);
