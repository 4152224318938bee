/*
 * Checks a tax opportunity view against the evaluation it claims to come from. The evaluation is
 * parsed first, and then provenance, years, actions and limitations are compared in that order,
 * stopping at the first difference. Ledger figures and RMD pressure are derived again from the
 * annual rows with functions of the view module, so the comparison does not depend on figures that
 * the view states about itself.
 */
import { isSameJson } from '../../foundation/canonicalJson.ts';
import { laterRepeats } from '../../model/checks/repeats.ts';
import type { EvaluationAction } from './actionShape.ts';
import { TaxDocumentMismatchError } from './documentErrors.ts';
import { parseTaxStrategyEvaluation, type TaxStrategyEvaluation } from './evaluationSchema.ts';
import { ledgerFromAnnualProposal, rmdPressureOf } from './opportunityView.ts';
import type { TaxOpportunityView } from './opportunityViewSchema.ts';
import { verifyDerivedProvenance } from './provenanceBinding.ts';

/**
 * Proves that a view was made from an evaluation. Figures that only the view has are not checked.
 * Throws `TaxDocumentMismatchError` at the first difference.
 */
export function verifyTaxOpportunityViewBinding(view: TaxOpportunityView, source: unknown): void {
  // An invalid source throws `MalformedTaxDocumentError` here, before any comparison. The steps
  // below rely on the rules this proves, such as unique action ids.
  const evaluation = parseTaxStrategyEvaluation(source);
  verifyDerivedProvenance(OPERATION, view.provenance, evaluation);
  verifyYears(view, evaluation);
  verifyActions(view, evaluation);
  if (!isSameJson(view.limitations, evaluation.limitations)) {
    throw mismatch('limitations diverge from evaluation.limitations');
  }
}

const OPERATION = 'verifyTaxOpportunityViewBinding';

const mismatch = (what: string) => new TaxDocumentMismatchError(`${OPERATION}: ${what}`);

function verifyYears(
  { years }: TaxOpportunityView,
  { comparison: { annual } }: TaxStrategyEvaluation,
): void {
  // Order and repeats count as well as membership. Only after this check can the loop below pair
  // rows and viewed years by index.
  if (!isSameJson(yearsOf(years), yearsOf(annual))) {
    // Years found only in the view come first: a view with 2026 and 2027 against rows for 2026 and
    // 2028 names 2027. If only the order or a repeat differs, there is no stray year and the
    // message names none.
    const [stray] = [
      ...yearsOf(years).filter((year) => !yearsOf(annual).includes(year)),
      ...yearsOf(annual).filter((year) => !yearsOf(years).includes(year)),
    ];
    const place = stray === undefined ? '' : ` (year ${stray})`;
    throw mismatch(`years diverge from evaluation.comparison.annual${place}`);
  }
  for (const [index, row] of annual.entries()) {
    const viewed = years[index];
    if (viewed === undefined) continue;
    const ledger = ledgerFromAnnualProposal(row);
    const differing =
      differingMember('ledger', viewed.ledger, ledger) ??
      differingMember('rmdPressure', viewed.rmdPressure, rmdPressureOf(ledger));
    if (differing !== undefined) {
      throw mismatch(`year ${row.year} ${differing} diverges from evaluation.comparison.annual`);
    }
  }
}

/** Names the first figure that differs, such as `ledger.tax`. */
function differingMember<Figures extends Readonly<Record<string, number | null>>>(
  section: string,
  viewed: Figures,
  derived: Figures,
): string | undefined {
  // Goes through the derived names, so a member that only the view has is ignored, while one
  // missing from the view differs.
  const member = Object.keys(derived).find((name) => viewed[name] !== derived[name]);
  return member && `${section}.${member}`;
}

const yearsOf = (rows: readonly { readonly year: number }[]) => rows.map(({ year }) => year);

function verifyActions({ actions }: TaxOpportunityView, evaluation: TaxStrategyEvaluation): void {
  // Without this check, a view with actions a and a would pass against a and b, since the lengths
  // agree and each id is found.
  const [repeat] = laterRepeats(actions, ({ actionId }) => [actionId]);
  if (repeat !== undefined) {
    throw mismatch(`duplicate actionId in view.actions (action ${actions[repeat]?.actionId})`);
  }
  if (actions.length !== evaluation.actions.length) {
    throw mismatch('actions diverge from evaluation');
  }
  const evaluated = new Map(evaluation.actions.map((action) => [action.actionId, action]));
  // Actions are looked up by id, so the view may list them in another order. Unique ids and equal
  // lengths ensure that no evaluated action is left out.
  for (const action of actions) {
    const original = evaluated.get(action.actionId);
    if (original === undefined || !isSameJson(membersOf(original, action), original)) {
      throw mismatch(`actions diverge from evaluation (action ${action.actionId})`);
    }
  }
}

/** Reduces a view's action to the members that the evaluation's action has. */
const membersOf = (original: EvaluationAction, action: EvaluationAction) =>
  Object.fromEntries(
    Object.keys(original).map((member) => [member, action[member as keyof EvaluationAction]]),
  );
