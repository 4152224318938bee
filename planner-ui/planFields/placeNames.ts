/** Labels by the name of the plan's member. */
type Labels = ReadonlyMap<string, string>;

/** Returns a map, because paths from a file may contain "constructor", which every object has. */
function labels(table: Readonly<Record<string, string>>): Labels {
  return new Map(Object.entries(table));
}

/** What one item of a list is called. */
export const ITEM_NAMES: Labels = labels({
  people: 'Person',
  accounts: 'Account',
  incomes: 'Income',
  insurance: 'Insurance policy',
  careEvents: 'Care event',
  ladders: 'TIPS ladder',
  phases: 'Phase',
  goals: 'Goal',
  oneTimeGoals: 'Goal',
  conversions: 'Conversion',
  stateMoves: 'Move',
  scenarios: 'Scenario',
  earnings: 'Earnings year',
  cashValueSchedule: 'Schedule row',
  formerSpouses: 'Former spouse',
  retirementActions: 'Retirement action',
  contributionSchedule: 'Contribution phase',
  stages: 'Glidepath stage',
  targets: 'Glidepath target',
});

/** The names of groups, which stand before the labels of the fields in them. */
export const GROUP_LABELS: Labels = labels({
  household: 'Household',
  assumptions: 'Assumptions',
  strategies: 'Strategy',
  expenses: 'Spending',
  incomeFloor: 'Income floor',
  itemizedDeductions: 'Itemized deductions',
  longevity: 'Longevity',
  rothConversion: 'Roth conversion',
  withdrawal: 'Withdrawal strategy',
  withdrawalOrder: 'Withdrawal strategy',
  charitable: 'Charitable giving',
  survivor: 'Survivor',
  assetClassParams: 'Asset classes',
  ssHaircut: 'Social Security haircut',
  ssCola: 'Social Security COLA',
  heirTaxByClass: 'Heir tax by class',
  healthcare: 'Healthcare',
  spendingPolicy: 'Spending policy',
  abw: 'Amortized spending (ABW)',
});
