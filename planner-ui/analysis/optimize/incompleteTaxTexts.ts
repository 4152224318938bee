import { formatYearList } from '#engine/foundation/yearLists.ts';
import type { TaxIssue as ComputedTaxIssue } from '#engine/tax/taxComputation.ts';

/** What the plan's own projection lacks for the taxes and the reverse mortgage of one year. */
export interface IncompleteYearEvidence {
  readonly year: number;
  readonly taxIssues?: readonly TaxIssue[] | undefined;
  readonly hecmIssues?: readonly string[] | undefined;
}

type TaxIssue = Pick<ComputedTaxIssue, 'code' | 'message' | 'state' | 'missingFacts'>;

interface IncompleteTaxGuidance {
  readonly years: readonly number[];
  readonly summary: string;
  readonly details: readonly string[];
  /** Null if the link would not help. The same applies to `accountsLinkLabel`. */
  readonly worksheetLinkLabel: string | null;
  readonly accountsLinkLabel: string | null;
}

/** Says why conversions cannot be compared exactly, and where to enter missing facts. */
export function stateTaxIncompleteGuidance(
  incompleteYears: readonly number[],
  evidence: readonly IncompleteYearEvidence[] = [],
): IncompleteTaxGuidance | null {
  if (incompleteYears.length === 0) return null;
  const years = [...new Set(incompleteYears)].sort((a, b) => a - b);
  const relevant = evidence.filter(({ year }) => years.includes(year));
  const taxIssues = relevant.flatMap((entry) => entry.taxIssues ?? []);
  const hecmIssues = relevant.flatMap((entry) => entry.hecmIssues ?? []);
  const hasStateIssue = taxIssues.some(isStateIssue);
  const components = [
    ...(hasStateIssue ? ['state income tax'] : []),
    ...(taxIssues.some((issue) => !isStateIssue(issue)) ? ['other tax calculations'] : []),
    ...(hecmIssues.length > 0 ? ['reverse-mortgage (HECM) calculations'] : []),
  ];
  const lead =
    components.length > 0
      ? `The evaluated result reports incomplete ${components.join(' and ')} in ${formatYearList(years)}.`
      : `Tax or reverse-mortgage (HECM) calculations were incomplete in ${formatYearList(years)}.`;
  const unexplained = years.filter((year) => !relevant.some((entry) => explains(entry, year)));
  const gap =
    unexplained.length === 0
      ? ''
      : ` Issue details are unavailable for the evaluated candidate results in ${formatYearList(unexplained)}; the current plan's projection may not reproduce their missing facts.`;
  return {
    years,
    summary: `${lead} No exact conversion comparison can be published.${gap}`,
    details: [...new Set([...taxIssues.map(({ message }) => message), ...hecmIssues])],
    worksheetLinkLabel: hasStateIssue ? 'Review state tax worksheet facts' : null,
    accountsLinkLabel: taxIssues.some(isPensionGap)
      ? 'Review pension source details on Accounts'
      : null,
  };
}

const STATE_ISSUE_CODES: ReadonlySet<string> = new Set([
  'missing-state-filing-status',
  'missing-personal-exemption-facts',
  'unknown-retirement-source-or-eligibility',
  'unallocated-part-year-event',
  'unknown-state-qcd-policy',
  'unsupported-state-qcd-transaction',
  'inconsistent-state-basis',
  'incomplete-state-facts',
]);

export const isStateIssue = ({ state, code }: TaxIssue): boolean =>
  state !== undefined || STATE_ISSUE_CODES.has(code);

const isPensionGap = ({ code, missingFacts = [] }: TaxIssue): boolean =>
  code === 'unknown-retirement-source-or-eligibility' ||
  missingFacts.some((fact) => /pension|retirementSource|sourceKind/i.test(fact));

const explains = (
  { year, taxIssues = [], hecmIssues = [] }: IncompleteYearEvidence,
  asked: number,
): boolean => year === asked && taxIssues.length + hecmIssues.length > 0;
