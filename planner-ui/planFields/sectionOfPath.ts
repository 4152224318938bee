/** A page on which the plan is edited, by its address under the plan's address. */
export type PlanSection =
  | 'household'
  | 'social-security'
  | 'accounts'
  | 'insurance'
  | 'income'
  | 'income-floor'
  | 'spending'
  | 'strategy'
  | 'assumptions'
  | 'scenarios';

/** The section that lists the issues of a plan path, or "unknown" if every editor section does. */
export function sectionOfPath(path: string): PlanSection | 'unknown' {
  const segments = path.split('.');
  const [root = '', second = '', third = ''] = segments;
  if (root === 'incomes' && SOCIAL_SECURITY_LEAVES.has(third)) return 'social-security';
  if (root === 'household' && segments.length === 2 && STRATEGY_HOUSEHOLD_LEAVES.has(second)) {
    return 'strategy';
  }
  return SECTION_BY_ROOT.get(root) ?? 'unknown';
}

/**
 * Sections by the plan's top-level members. Issues of other members are listed in every editor
 * section.
 */
export const SECTION_BY_ROOT: ReadonlyMap<string, PlanSection> = new Map([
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
