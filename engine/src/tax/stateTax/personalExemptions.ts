import { derivedAge65EligibleCount } from './age65EligibleCount.ts';
import { emptyLeafAdjustment, subtraction } from './stateAdjustment.ts';
import type { StateReturn } from './stateReturn.ts';
import { connecticutPersonalExemption } from './states/connecticut.ts';
import { illinoisPersonalExemptionAllowance } from './states/illinois.ts';
import { massachusettsPersonalExemption } from './states/massachusetts.ts';
import { virginiaAgedTaxpayerCount } from './states/virginia.ts';
import { westVirginiaExemptions } from './states/westVirginia.ts';
import { wisconsinPersonalExemption } from './states/wisconsin.ts';
import type { StateAdjustment } from './stateTaxTypes.ts';

/** Where a state's own rule gives exemptions: the others have them in their standard deduction. */
export function personalExemptions(stateReturn: StateReturn, stateIncome: number): StateAdjustment {
  const { slice } = stateReturn;
  const whole = exemptionsOfYear(stateReturn, stateIncome);
  if (slice.exemption === 1) return whole;
  return { ...whole, taxableIncomeDelta: whole.taxableIncomeDelta * slice.exemption };
}

function exemptionsOfYear(stateReturn: StateReturn, stateIncome: number): StateAdjustment {
  const { record, input, options, facts, status, couple, federal } = stateReturn;
  switch (record.code) {
    case 'CT':
      return subtraction(
        connecticutPersonalExemption(undefined, status, facts.connecticutAgi ?? stateIncome),
      );
    case 'IL':
      return withLikelyCounts(stateReturn, ({ taxpayers, dependents }) =>
        illinoisPersonalExemptionAllowance({
          config: record.illinoisPersonalExemption,
          joint: couple,
          federalAgi: federal().agi,
          eligibleTaxpayerCount: taxpayers,
          eligibleDependentCount: dependents,
          age65Count: agedCount(stateReturn),
        }),
      );
    case 'MA':
      return subtraction(massachusettsPersonalExemption(undefined, status, agedCount(stateReturn)));
    case 'VA': {
      const config = record.virginiaPersonalExemptions;
      if (config === undefined) return emptyLeafAdjustment();
      const { taxpayers, dependents } = likelyCounts(stateReturn);
      return subtraction(
        config.perExemption * (taxpayers + dependents) +
          config.perAgedTaxpayer * virginiaAgedTaxpayerCount(input, options.householdFacts),
      );
    }
    case 'WI':
      return withLikelyCounts(stateReturn, ({ taxpayers, dependents }) =>
        wisconsinPersonalExemption({
          claimedAsDependent: facts.claimedAsDependent,
          eligibleTaxpayerCount: taxpayers,
          eligibleDependentCount: dependents,
          age65EligibleCount: agedCount(stateReturn),
          config: record.wisconsinStandardDeduction,
        }),
      );
    case 'WV':
      return withLikelyCounts(stateReturn, ({ federalExemptions }) =>
        westVirginiaExemptions({
          config: record.westVirginiaExemptions,
          federalExemptionCount: federalExemptions,
          zeroFederalExemptionReason: facts.zeroFederalExemptionReason,
          survivingSpouse: facts.survivingSpouseQualification && {
            ...facts.survivingSpouseQualification,
            taxYear: input.year,
          },
        }),
      );
    default:
      return emptyLeafAdjustment();
  }
}

function agedCount({ input, options }: StateReturn): number {
  return (
    derivedAge65EligibleCount(options.householdFacts, input.year) ??
    Math.max(0, input.peopleAged65Plus)
  );
}

interface ExemptionCounts {
  readonly taxpayers: number | undefined;
  readonly dependents: number | undefined;
  readonly federalExemptions: StateReturn['facts']['federalExemptionCount'] | undefined;
}

/**
 * Few households state how many exemptions they have. The rule's warning then stays, and the amount
 * is that of the filers alone: without any, nearly everybody's tax would be too high.
 */
function withLikelyCounts(
  stateReturn: StateReturn,
  exemptions: (counts: ExemptionCounts) => StateAdjustment,
): StateAdjustment {
  const { facts } = stateReturn;
  const stated = exemptions({
    taxpayers: facts.exemptionTaxpayerCount,
    dependents: facts.exemptionDependentCount,
    federalExemptions: facts.federalExemptionCount,
  });
  if (stated.warnings.length === 0) return stated;
  return { ...exemptions(likelyCounts(stateReturn)), warnings: stated.warnings };
}

function likelyCounts({ facts, couple }: StateReturn) {
  const filers = couple ? 2 : 1;
  const { federalExemptionCount, exemptionTaxpayerCount, exemptionDependentCount } = facts;
  return {
    taxpayers: exemptionTaxpayerCount ?? filers,
    dependents: exemptionDependentCount ?? 0,
    federalExemptions: federalExemptionCount?.known
      ? federalExemptionCount
      : { known: true as const, value: filers },
  };
}
