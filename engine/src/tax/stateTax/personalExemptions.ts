import { withLikelyFacts } from './likelyFacts.ts';
import { emptyLeafAdjustment } from './stateAdjustment.ts';
import { stateLawOf } from './stateLaws.ts';
import type { StateAdjustment, StateReturn } from './stateTaxTypes.ts';

/**
 * The exemptions of a state that has a rule of its own for them. In other states, the standard
 * deduction includes them, or they are not modeled.
 */
export function personalExemptions(stateReturn: StateReturn, stateIncome: number): StateAdjustment {
  const { record, input, options, slice } = stateReturn;
  const { exemptions } = stateLawOf(record.code);
  if (exemptions === undefined) return emptyLeafAdjustment();
  const whole = withLikelyFacts(record, input, options, ({ householdFacts: facts = {} }) =>
    exemptions({ ...stateReturn, facts }, stateIncome),
  );
  if (slice.exemption === 1) return whole;
  return { ...whole, taxableIncomeDelta: whole.taxableIncomeDelta * slice.exemption };
}
