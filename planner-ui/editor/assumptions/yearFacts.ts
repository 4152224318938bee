import type {
  RecipientSocialSecurity,
  StateTaxYearHouseholdFacts,
} from '#engine/model/householdYearFacts.ts';
import type { Plan } from '#engine/model/plan.ts';

/** The id of the worksheet's element: links to it end with this fragment. */
export const STATE_TAX_WORKSHEET_ANCHOR = 'state-tax-worksheet';

type Facts = Omit<StateTaxYearHouseholdFacts, 'year'>;

/** Undefined removes a fact, which then counts as unknown. */
export type YearFactChanges = { readonly [Name in keyof Facts]?: Facts[Name] | undefined };

/** The row that a field edits. */
export interface YearRow {
  readonly facts: StateTaxYearHouseholdFacts;
  readonly patch: (changes: YearFactChanges) => void;
}

// The functions in this file that take a plan and return nothing change it. Screens call them in
// `update`, which passes a copy of the open plan.

export function addHouseholdYearFactsRow(plan: Plan, year: number): void {
  if (!householdYearFactsFor(plan, year)) upsertHouseholdYearFacts(plan, { year });
}

export function patchHouseholdYearFacts(plan: Plan, year: number, changes: YearFactChanges): void {
  const row = Object.assign({ ...householdYearFactsFor(plan, year), year }, changes);
  const known = Object.entries(row).filter(([, fact]) => fact !== undefined);
  upsertHouseholdYearFacts(plan, Object.fromEntries(known) as StateTaxYearHouseholdFacts);
}

/** Replaces the recipient's record. The new one comes last; the others keep their order. */
export function recordRecipientAmounts(
  plan: Plan,
  year: number,
  recipient: RecipientSocialSecurity,
): void {
  const { recipientSocialSecurity = [] } = householdYearFactsFor(plan, year) ?? {};
  const others = recipientSocialSecurity.filter(
    ({ ownerPersonId }) => ownerPersonId !== recipient.ownerPersonId,
  );
  patchHouseholdYearFacts(plan, year, { recipientSocialSecurity: [...others, recipient] });
}

export function removeHouseholdYearFacts({ stateTaxFacts }: Plan, year: number): void {
  stateTaxFacts.householdYearFacts = stateTaxFacts.householdYearFacts.filter(
    (row) => row.year !== year,
  );
}

function upsertHouseholdYearFacts(plan: Plan, row: StateTaxYearHouseholdFacts): void {
  const rows = plan.stateTaxFacts.householdYearFacts;
  const index = rows.findIndex(({ year }) => year === row.year);
  if (index >= 0) rows[index] = row;
  else {
    rows.push(row);
    rows.sort((a, b) => a.year - b.year);
  }
}

export function householdYearFactsFor(
  { stateTaxFacts }: Plan,
  year: number,
): StateTaxYearHouseholdFacts | undefined {
  return stateTaxFacts.householdYearFacts.find((row) => row.year === year);
}
