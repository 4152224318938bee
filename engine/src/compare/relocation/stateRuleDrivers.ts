import type { Plan } from '../../model/planSchema.ts';
import { stateParamsFor } from '../../tax/stateTax/records/stateParams.ts';
import type { RetirementRule, StateRecord } from '../../tax/stateTax/records/stateRecord.ts';
import { type StateTaxLine, stateCalculatorOf } from './recordedStateTax.ts';

/**
 * The rules of a state that determine a household's lifetime state tax, and what each of them
 * saves.
 */
export interface RelocationDrivers extends RuleSavings {
  /** Null where the tax cannot be attributed: then all savings are 0. */
  readonly facts: RelocationDriverFacts | null;
  readonly totalStateLocalTax: number;
}

/**
 * The tax that each rule saves, compared with the same state without this rule. Negative if the
 * rule costs more. The figures explain the total, but need not add up to it.
 */
interface RuleSavings {
  readonly ssTreatmentSavings: number;
  readonly retirementExclusionSavings: number;
  readonly publicPensionExclusionSavings: number;
  readonly capitalGainsTreatmentSavings: number;
}

export interface RelocationDriverFacts
  extends Required<
    Pick<
      StateRecord,
      | 'hasIncomeTax'
      | 'taxesSocialSecurity'
      | 'retirementPrivate'
      | 'retirementPublic'
      | 'retirementRuleShared'
      | 'capitalGainsAsOrdinary'
      | 'capitalGainsTaxablePct'
      | 'capitalLossCarryforwardConformity'
    >
  > {
  readonly state: string;
  readonly stateName: string;
  readonly topRatePct: number;
}

export interface AttributedStateTax {
  readonly drivers: RelocationDrivers;
  /**
   * Tells readers that there are no facts because a state tax could not be calculated completely.
   * Null in all other cases.
   */
  readonly warning: string | null;
}

/** Finds what the destination's rules save, by calculating the state tax without each of them. */
export function attributeStateTax(
  plan: Plan,
  destination: string,
  startYear: number,
  lines: readonly StateTaxLine[],
): AttributedStateTax {
  const totalStateLocalTax = lines.reduce((sum, { tax }) => sum + tax, 0);
  const withoutFacts = (warning: string | null): AttributedStateTax => ({
    drivers: { facts: null, totalStateLocalTax, ...NO_SAVINGS },
    warning,
  });
  if (plan.assumptions.stateEffectiveTaxPct > 0) return withoutFacts(null);
  const incomplete = lines.find(({ isComplete }) => !isComplete);
  if (incomplete) {
    return withoutFacts(
      `Driver attribution suppressed for ${incomplete.year}: state tax computation was incomplete.`,
    );
  }
  const record = stateParamsFor(destination, startYear);
  if (record === undefined) return withoutFacts(null);
  const savings = savingsOfRules(plan, record, lines, totalStateLocalTax);
  return savings === null
    ? withoutFacts(
        'Driver attribution suppressed: a neutralized-feature variant produced an incomplete state-tax result.',
      )
    : { drivers: { facts: factsOf(record), totalStateLocalTax, ...savings }, warning: null };
}

const NO_SAVINGS: RuleSavings = {
  ssTreatmentSavings: 0,
  retirementExclusionSavings: 0,
  publicPensionExclusionSavings: 0,
  capitalGainsTreatmentSavings: 0,
};

const NO_RELIEF: RetirementRule = { kind: 'none' };

/**
 * Determines what each rule saves. Null if the tax of a year cannot be calculated without one of
 * the rules.
 */
function savingsOfRules(
  plan: Plan,
  { code, taxesSocialSecurity, retirementRuleShared }: StateRecord,
  lines: readonly StateTaxLine[],
  total: number,
): RuleSavings | null {
  let isComplete = true;
  const savedAgainst = (rules: Partial<StateRecord>): number => {
    const calculator = stateCalculatorOf(plan, {
      // Years before a move keep the rules of the state in which the household lived then.
      mapParams: (record) => (record.code === code ? { ...record, ...rules } : record),
    });
    const results = lines.map(({ input }) => calculator.computeResult(input));
    isComplete &&= results.every(({ status }) => status === 'complete');
    return results.reduce((sum, { amount }) => sum + amount, 0) - total;
  };
  const savings = {
    ssTreatmentSavings: taxesSocialSecurity ? 0 : savedAgainst({ taxesSocialSecurity: true }),
    retirementExclusionSavings: savedAgainst({
      retirementPrivate: NO_RELIEF,
      retirementPublic: NO_RELIEF,
    }),
    publicPensionExclusionSavings: retirementRuleShared
      ? 0
      : savedAgainst({ retirementPublic: NO_RELIEF }),
    capitalGainsTreatmentSavings: savedAgainst({
      capitalGainsAsOrdinary: true,
      capitalGainsTaxablePct: 100,
      capitalLossCarryforwardConformity: 'federal',
    }),
  };
  return isComplete ? savings : null;
}

function factsOf(record: StateRecord): RelocationDriverFacts {
  const { capitalGainsAsOrdinary, brackets } = record;
  return {
    state: record.code,
    stateName: record.name,
    hasIncomeTax: record.hasIncomeTax,
    taxesSocialSecurity: record.taxesSocialSecurity,
    retirementPrivate: record.retirementPrivate,
    retirementPublic: record.retirementPublic,
    retirementRuleShared: record.retirementRuleShared,
    capitalGainsAsOrdinary,
    capitalGainsTaxablePct: record.capitalGainsTaxablePct ?? (capitalGainsAsOrdinary ? 100 : 0),
    capitalLossCarryforwardConformity: record.capitalLossCarryforwardConformity ?? 'federal',
    topRatePct: Math.max(0, ...brackets.marriedFilingJointly.map(({ ratePct }) => ratePct)),
  };
}
